/*
 * Puts together the GLSL texts of a shader variant from a few shared pieces. A table gives each
 * variant its fragment text and the words to define for it; `SourceOf` adds the words of the
 * wanted features and returns the text of both stages. `ShaderFeaturesOf` tells from the same
 * table which features a variant can have, and `SimplerFeatures` lists the reduced sets that
 * `GlDevice::PrepareMesh` tries when a program is not ready. All functions work from constant data
 * and their arguments, so they can be called in any order.
 */
#include "engine/rendering/gl/GlSources.h"

#include <algorithm>
#include <bit>
#include <sstream>
#include <string_view>

namespace
{
// The included file becomes the initializer, so it has to hold a C++ string literal and not bare
// GLSL. The same goes for the texts below.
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

struct ShaderVariant
{
    std::string_view name;
    // One of the constants above. The functions below compare this pointer and not the text to
    // tell the kinds of shaders apart, so an entry has to name the constant itself.
    const char* fragment;
    // Words with spaces between them, each of which becomes a #define in `SourceOf`. Empty when
    // the text is used as it is.
    std::string_view parts; ///< switched on in the texts
};

/// The first entry serves all that is not listed.
constexpr ShaderVariant c_variants[] = {{"lit", c_scene, ""},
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

// Looks for the exact name. An unknown one such as "character/unknown" gets "lit" and not
// "character", since the parts of a name mean nothing here. The result refers to the constant
// table and stays valid.
const ShaderVariant& Find(std::string_view name)
{
    const ShaderVariant* found = std::ranges::find(c_variants, name, &ShaderVariant::name);
    return found == std::end(c_variants) ? c_variants[0] : *found;
}
} // namespace

// Gives the features that make sense for a variant, as bits. "lit/weather" has skinning,
// instancing, wet, snowy, point lights and planar reflection; "water" has the first two and planar
// reflection; "character" has skinning, point lights, affected and dyed.
int ShaderFeaturesOf(const std::string& name)
{
    const ShaderVariant& variant = Find(name);
    // Characters go without instancing, which agrees with `CanBeInstanced` refusing their
    // programs.
    int features = ShaderFeature::Skinned | (variant.fragment != c_character ? ShaderFeature::Instanced : 0);
    // A search within the words, so a new part whose name merely contains "WEATHER" would switch
    // these on too.
    if (variant.parts.find("WEATHER") != std::string_view::npos)
        features |= ShaderFeature::Wet | ShaderFeature::Snowy;
    if (variant.fragment == c_scene || variant.fragment == c_character)
        features |= ShaderFeature::PointLit;
    if (variant.fragment == c_scene || variant.fragment == c_water)
        features |= ShaderFeature::PlanarReflection;
    if (variant.fragment == c_character)
        features |= ShaderFeature::Affected | ShaderFeature::Dyed;
    return features;
}

// Lists the sets that lack one or more of the `c_later` features, the fullest first. Features
// outside `c_later` stay in every set. The given set itself is not among them, and without any
// later feature the list is empty.
std::vector<int> SimplerFeatures(int features)
{
    const int later = features & ShaderFeature::c_later;
    std::vector<int> simpler;
    for (int kept = later; kept > 0;)
    {
        // Steps down through the subsets of `later`: subtracting 1 changes the lowest set bit and
        // those below, and the mask drops bits that do not belong. From binary 101 it gives 100,
        // 001 and 000, and the loop ends once 0 has been added. The sort then makes it 001, 100,
        // 000.
        kept = (kept - 1) & later;
        simpler.push_back((features & ~later) | kept);
    }
    // Those with more of them, and of as many those without lamps, whose bit is the highest.
    std::ranges::sort(simpler, {}, [](int some) { return std::pair(-std::popcount(unsigned(some)), some); });
    return simpler;
}

// Builds the vertex and the fragment text. For "lit/wind" with the wet feature, the head defines
// WET, WEATHER, WIND and SURFACE in this order.
GlSource SourceOf(const std::string& name, int features)
{
    // The word that the texts test for each feature. A feature without an entry here would change
    // nothing in the source.
    constexpr std::pair<int, const char*> c_features[] = {
        {ShaderFeature::Skinned, "SKINNED"},       {ShaderFeature::Wet, "WET"},
        {ShaderFeature::Snowy, "SNOWY"},           {ShaderFeature::PlanarReflection, "PLANAR_REFLECTION"},
        {ShaderFeature::Affected, "AFFECTED"},     {ShaderFeature::Dyed, "DYED"},
        {ShaderFeature::PointLit, "POINT_LIGHTS"}, {ShaderFeature::Instanced, "INSTANCED"}};
    const ShaderVariant& variant = Find(name);
    // GLSL wants the version before anything else, so the defines can only follow it. The
    // precision is spelled out because fragment shaders of this version have no default one for
    // floats.
    std::string head = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    for (auto [extra, part] : c_features)
        if (features & extra)
            head += std::string("#define ") + part + "\n";
    // Reading by words splits "WEATHER WIND" into two defines, and an empty text yields none.
    std::istringstream parts{std::string(variant.parts)};
    for (std::string part; parts >> part;)
        head += "#define " + part + "\n";
    bool isSurface =
        variant.fragment == c_scene || variant.fragment == c_character || variant.fragment == c_water;
    // Both stages see this word, so the vertex text can tell whether the surface text follows in
    // the fragment stage.
    if (isSurface)
        head += "#define SURFACE\n";
    if (variant.fragment == c_character)
        head += "#define BODY\n";
    // Comes after the defines, because the preprocessor reads from top to bottom and conditions in
    // this text would miss later ones.
    head += c_view;
    // Images and the skybox get the screen's vertex text, all other variants that of shapes.
    bool coversScreen = variant.fragment == c_image || variant.fragment == c_skybox;
    // Vertex text first, then the fragment one. Both start with the same head, so the stages agree
    // on features and on the view's declarations. The surface text stands before the variant's
    // own, which can then use what it declares.
    return {head + (coversScreen ? c_screen : c_shape),
            head + (isSurface ? c_surface : "") + variant.fragment};
}
