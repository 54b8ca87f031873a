// Asset kinds of materials, meshes, shaders and fonts.

#include "engine/assets/AssetKinds.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Mesh.h"
#include "engine/rendering/text/Font.h"

namespace
{
AssetMaker ReadFont(AssetFile file)
{
    // The maker shares the bytes through a pointer and moves them into the font, so it can make a
    // font with them only once.
    return [bytes = std::make_shared<std::string>(std::move(file.bytes)),
            name = file.objectName()](AssetObjects& made)
    {
        Ref<Font> font = New<Font>(std::move(*bytes));
        font->setName(name);
        made.push_back(font);
    };
}

// Registers at static initialization; && stops at the first Add that returns false.
const bool s_kinds =
    AssetKinds::Add<Material>(".mat") && AssetKinds::Add<Mesh>(".mesh") &&
    AssetKinds::Add<Shader>(".shader") &&
    AssetKinds::Add({.extensions = {".ttf", ".ttc", ".otf"}, .gives = {&ClassOf<Font>}, .read = &ReadFont});
} // namespace
