#include "engine/assets/TextAsset.h"

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER(TextAsset, Asset)
{
    c.Property<&TextAsset::bytes>("bytes");
    c.Property<&TextAsset::text>("text");
}

namespace
{
const bool s_kind =
    AssetKinds::Add({.extensions = {".lua", ".txt", ".json", ".bytes"},
                     .gives = {&ClassOf<TextAsset>},
                     .read = [](AssetFile file) -> AssetMaker
                     {
                         auto text = New<TextAsset>(std::move(file.bytes));
                         return [text](AssetObjects& made) { made.push_back(text); };
                     },
                     .save = [](const Object& object, References&)
                     { return std::string(dynamic_cast<const TextAsset&>(object).bytes()); }});
} // namespace

std::string_view TextAsset::text() const
{
    std::string_view text = m_bytes;
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);
    return text;
}
