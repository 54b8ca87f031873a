#include "engine/rendering/gl/GlSources.h"

#include <sstream>
#include <string_view>

namespace
{
constexpr const char* c_view =
#include "engine/rendering/gl/shaders/view.glsl"
    ;
constexpr const char* c_shape =
#include "engine/rendering/gl/shaders/shape.vert.glsl"
    ;
constexpr const char* c_screen =
#include "engine/rendering/gl/shaders/screen.vert.glsl"
    ;
constexpr const char* c_surface =
#include "engine/rendering/gl/shaders/surface.glsl"
    ;
constexpr const char* c_character =
#include "engine/rendering/gl/shaders/character.frag.glsl"
    ;
constexpr const char* c_water =
#include "engine/rendering/gl/shaders/water.frag.glsl"
    ;
constexpr const char* c_scene =
#include "engine/rendering/gl/shaders/scene.frag.glsl"
    ;
constexpr const char* c_flat =
#include "engine/rendering/gl/shaders/flat.frag.glsl"
    ;
constexpr const char* c_projected =
#include "engine/rendering/gl/shaders/projected.frag.glsl"
    ;
constexpr const char* c_skybox =
#include "engine/rendering/gl/shaders/skybox.frag.glsl"
    ;
constexpr const char* c_image =
#include "engine/rendering/gl/shaders/image.frag.glsl"
    ;

struct Look
{
    std::string_view name;
    const char* fragment;
    std::string_view parts; ///< switched on in the texts
};

/// The first entry serves all that is not listed.
constexpr Look c_looks[] = {{"lit", c_scene, ""},
                            {"lit/weather", c_scene, "WEATHER"},
                            {"lit/wind", c_scene, "WEATHER WIND"},
                            {"lit/land", c_scene, "LAND"},
                            {"lit/land/weather", c_scene, "LAND WEATHER"},
                            {"lit/clouds", c_scene, "CLOUDS"},
                            {"water", c_water, ""},
                            {"character", c_character, ""},
                            {"character/xray", c_character, "XRAY"},
                            {"character/fur", c_character, "FUR"},
                            {"character/fur/xray", c_character, "FUR XRAY"},
                            {"character/grey", c_character, "GREY"},
                            {"character/grey/xray", c_character, "GREY XRAY"},
                            {"character/yinyang", c_character, "YIN_YANG"},
                            {"character/yinyang/xray", c_character, "YIN_YANG XRAY"},
                            {"character/ghost", c_character, "GHOST"},
                            {"character/dissolve", c_character, "DISSOLVE"},
                            {"particle", c_flat, "PARTICLE"},
                            {"particle/grey", c_flat, "PARTICLE GREY"},
                            {"sprite", c_flat, ""},
                            {"interface", c_flat, ""},
                            {"interface/gray", c_flat, "GREYED"},
                            {"interface/mask", c_flat, "MASKED"},
                            {"interface/maskrotate", c_flat, "MASKED ROTATED"},
                            {"interface/dim", c_flat, "BLURRED"},
                            {"interface/blur", c_flat, "BLURRED"},
                            {"interface/dissolve", c_flat, "DISSOLVE"},
                            {"interface/emoji", c_flat, "EMOJI"},
                            {"interface/frames", c_flat, "FRAMES"},
                            {"interface/guide", c_flat, "GUIDE"},
                            {"interface/additive", c_flat, "ADDITIVE"},
                            {"interface/tween", c_flat, "TWEEN"},
                            {"interface/stencil", c_flat, "STENCIL"},
                            {"interface/fade", c_flat, "FADED"},
                            {"interface/soft", c_flat, "SOFT"},
                            {"interface/shine", c_flat, "SHINE"},
                            {"interface/textmesh", c_flat, "TEXT_MESH"},
                            {"colored", c_flat, "PLAIN_COLOR"},
                            {"outline", c_flat, "OUTLINE"},
                            {"shadow", c_flat, "SHADOW"},
                            {"mask", c_flat, "MASK_SHAPE"},
                            {"projected", c_projected, "PROJECTED"},
                            {"skybox", c_skybox, ""},
                            {"image", c_image, ""},
                            {"image/opaque", c_image, "OPAQUE"},
                            {"image/fastblur", c_image, "FAST_BLUR"},
                            {"image/simpleblur", c_image, "SIMPLE_BLUR"},
                            {"image/bloom", c_image, "BLOOM"},
                            {"image/bright", c_image, "BRIGHT"},
                            {"image/blurflares", c_image, "BLUR_FLARES"},
                            {"image/blend", c_image, "BLEND"},
                            {"image/flares", c_image, "FLARES"},
                            {"image/radial", c_image, "RADIAL"},
                            {"image/distort", c_image, "DISTORT"},
                            {"image/depthoffield", c_image, "DEPTH_OF_FIELD"},
                            {"image/glarecutoff", c_image, "GLARE_CUTOFF"},
                            {"image/glareblur", c_image, "GLARE_BLUR"},
                            {"image/glareblend", c_image, "GLARE_BLEND"},
                            {"image/greyblend", c_image, "GREY_BLEND"},
                            {"image/luminosity", c_image, "LUMINOSITY"},
                            {"image/saturation", c_image, "SATURATION"}};

const Look& Find(std::string_view name)
{
    const Look* found = std::ranges::find(c_looks, name, &Look::name);
    return found == std::end(c_looks) ? c_looks[0] : *found;
}
} // namespace

int ExtrasOf(const std::string& name)
{
    const Look& look = Find(name);
    int extras = GlExtra::Skinned | (look.fragment != c_character ? GlExtra::Many : 0);
    if (look.parts.find("WEATHER") != std::string_view::npos)
        extras |= GlExtra::Wet | GlExtra::Snowy;
    if (look.fragment == c_scene || look.fragment == c_character)
        extras |= GlExtra::Lit;
    if (look.fragment == c_scene || look.fragment == c_water)
        extras |= GlExtra::Mirroring;
    if (look.fragment == c_character)
        extras |= GlExtra::Affected | GlExtra::Dyed;
    return extras;
}

GlSource SourceOf(const std::string& name, int extras)
{
    constexpr std::pair<int, const char*> c_extras[] = {
        {GlExtra::Skinned, "SKINNED"},     {GlExtra::Wet, "WET"},           {GlExtra::Snowy, "SNOWY"},
        {GlExtra::Mirroring, "MIRRORING"}, {GlExtra::Affected, "AFFECTED"}, {GlExtra::Dyed, "DYED"},
        {GlExtra::Lit, "LIT_BY_LAMPS"},    {GlExtra::Many, "MANY"}};
    const Look& look = Find(name);
    std::string head = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    for (auto [extra, part] : c_extras)
        if (extras & extra)
            head += std::string("#define ") + part + "\n";
    std::istringstream parts{std::string(look.parts)};
    for (std::string part; parts >> part;)
        head += "#define " + part + "\n";
    bool isSurface = look.fragment == c_scene || look.fragment == c_character || look.fragment == c_water;
    if (isSurface)
        head += "#define SURFACE\n";
    if (look.fragment == c_character)
        head += "#define BODY\n";
    head += c_view;
    bool coversScreen = look.fragment == c_image || look.fragment == c_skybox;
    return {head + (coversScreen ? c_screen : c_shape), head + (isSurface ? c_surface : "") + look.fragment};
}
