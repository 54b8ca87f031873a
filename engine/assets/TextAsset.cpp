/*
 * Keeps a file's bytes unchanged and offers them to scripts raw or as text. Packing tries to
 * compile files that end in ".lua" and throws on an error; others pass through as they are.
 */
#include "engine/assets/TextAsset.h"

#include "engine/assets/AssetKinds.h"
#include "engine/io/Utf8.h"
#include "engine/lua/Syntax.h"
#include "engine/objects/Register.h"

REGISTER(TextAsset, Asset)
{
    c.Property<&TextAsset::bytes>("bytes");
    c.Property<&TextAsset::text>("text");
}

namespace
{
/// A script that cannot be compiled is a fault of the content, not a surprise for players.
std::string Pack(const AssetFile& file)
{
    if (file.name.ends_with(".lua"))
        if (std::string error = SyntaxError(file.bytes, file.objectName()); !error.empty())
            throw std::runtime_error(error);
    return file.bytes;
}

const bool s_kind =
    AssetKinds::Add({.extensions = {".lua", ".txt", ".json", ".bytes"},
                     .gives = {&ClassOf<TextAsset>},
                     .pack = &Pack,
                     .read = [](AssetFile file) -> AssetMaker
                     {
                         // The bytes refer to no other asset, so the object is made right away and
                         // the maker just hands it over.
                         auto text = New<TextAsset>(std::move(file.bytes));
                         return [text](AssetObjects& made) { made.push_back(text); };
                     },
                     .save = [](const Object& object, References&)
                     { return std::string(dynamic_cast<const TextAsset&>(object).bytes()); }});
} // namespace

// The view refers to the asset's own bytes, so it must not be kept longer than the asset.
std::string_view TextAsset::text() const
{
    return Utf8::WithoutMark(m_bytes);
}
