/*
 * Makes the default texture and materials on first use and keeps them in local statics, so that
 * all callers share one object of each kind. Changing one changes it for everybody.
 */
#include "engine/rendering/materials/BuiltIn.h"

namespace
{
Ref<Material> MakeMaterial(const char* name)
{
    Ref<Material> material = New<Material>(Shader::Find(name));
    // "Hidden/Sprite" becomes "Sprite". The first seven characters go unchecked, so names must
    // begin with the prefix.
    material->setName(std::string(name).substr(std::string_view("Hidden/").size()));
    return material;
}
} // namespace

Texture* BuiltIn::white()
{
    static const Ref<Texture> s_white = []
    {
        Ref<Texture> texture = New<Texture>(4, 4);
        texture->setName("White");
        return texture;
    }();
    return s_white;
}

Material* BuiltIn::sprite()
{
    static const Ref<Material> s_material = MakeMaterial("Hidden/Sprite");
    return s_material;
}

Material* BuiltIn::interface()
{
    static const Ref<Material> s_material = MakeMaterial("Hidden/Interface");
    return s_material;
}

Material* BuiltIn::textMesh()
{
    static const Ref<Material> s_material = MakeMaterial("Hidden/TextMesh");
    return s_material;
}

std::span<const std::uint16_t> BuiltIn::QuadTriangles(std::size_t quads)
{
    // The last corner is 16382 * 4 + 3 = 65531, which still fits into 16 bits.
    constexpr std::size_t c_max = 16383;
    static std::vector<std::uint16_t> s_triangles;
    quads = std::min(quads, c_max);
    if (s_triangles.empty())
        for (std::size_t quad = 0; quad < c_max; ++quad)
            for (int corner : {0, 1, 2, 2, 3, 0})
                s_triangles.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
    // The list is filled once for the maximum, so spans handed out earlier stay valid.
    return std::span(s_triangles).first(quads * 6);
}
