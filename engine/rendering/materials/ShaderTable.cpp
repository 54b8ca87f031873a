/*
 * Builds the engine's table of shaders in code: for each name the GPU program, queue, pass count,
 * properties with their defaults, and keywords. One function per group puts its property lists
 * together from shared pieces, MakeEntries joins the groups, and ShaderEntries keeps the result
 * for the rest of the run. Shader::OnAfterRead and Shader::Find take entries from it by name, and
 * PropertyId asks IsShaderName before it warns of an unknown name. The table does not change once
 * made, so pointers to its entries stay valid.
 */
#include "engine/rendering/materials/ShaderTable.h"

namespace
{
using Properties = std::vector<ShaderProperty>;

// The number goes to x, where number properties are read, and is 0 unless given, so a property
// such as _Frozen starts at 0.
ShaderProperty Float(const char* name, float value = 0)
{
    return {name, ShaderPropertyKind::Float, Vector4(value, 0, 0, 0)};
}
ShaderProperty Vector(const char* name, Vector4 value = Vector4(0))
{
    return {name, ShaderPropertyKind::Vector, value};
}
// Unlike in Vector, all four parts are 1 unless given. Colours that must start otherwise pass
// their value, as _RimColor does with Vector4(0).
ShaderProperty Tint(const char* name, Vector4 value = Vector4(1))
{
    return {name, ShaderPropertyKind::Color, value};
}
ShaderProperty Picture(const char* name)
{
    return {name, ShaderPropertyKind::Texture};
}

// Joins two lists in order and keeps repeated names. Order matters then: Shader::OnAfterRead sets
// the defaults one after another, so the right-hand list wins. The left list is a copy, so the
// shared pieces stay as they are.
Properties operator+(Properties a, const Properties& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Queues on the two sides of the 2500 at which Shader::Take tells opaque from transparent.
constexpr int c_geometry = 2000, c_transparent = 3000;
constexpr float c_zero = 0, c_one = 1, c_sourceAlpha = 5, c_withoutSourceAlpha = 10;
constexpr float c_lessOrEqual = 4, c_cullNone = 0, c_cullBack = 2, c_replace = 2;

/// How pixels get into the target. Materials may change all of it.
Properties Writing(float source, float destination, float writesDepth, float cull)
{
    // The four arguments are what differs between solid and blended drawing. The rest start the
    // same for both, at 0 where Float gets no value.
    return {Float("_SrcBlend", source),    Float("_DstBlend", destination),
            Float("_ZWrite", writesDepth), Float("_ZTest", c_lessOrEqual),
            Float("_Cull", cull),          Float("_Stencil"),
            Float("_StencilComp"),         Float("_StencilOp"),
            Float("_ColorMask", 15),       Float("_OffsetFactor"),
            Float("_OffsetUnit")};
}

// These lists are made during static initialization and copied into the table, so ShaderEntries
// may first be called only after that, for example from main on.
const Properties c_solid = Writing(c_one, c_zero, 1, c_cullBack);
const Properties c_blended = Writing(c_sourceAlpha, c_withoutSourceAlpha, 0, c_cullNone);
const Properties c_picture{Picture("_MainTex"), Tint("_Color")};

// Makes eleven opaque surfaces and two transparent ones. Several names lead to one program, so a
// change to the properties that a program reads has to suit them all.
std::vector<ShaderEntry> SceneShaders()
{
    const Properties properties = c_picture + c_solid +
                                  Properties{Float("_Cutoff", 0.5f),
                                             Float("_AlphaTexOn"),
                                             Tint("_TintColor"),
                                             Float("_Exposure", 1),
                                             Vector("_DitherFadeAnimaParams"),
                                             Tint("_EmissionColor", {0, 0, 0, 1}),
                                             Float("_EmissionFrom")};
    const Properties land =
        properties + Properties{Picture("_DetailTex"), Float("_DetailScale", 4), Picture("_ShadeTex")};
    std::vector<ShaderEntry> entries;
    // The program decides the properties: "lit/land/weather" starts with "lit/land" and gets the
    // longer list, "lit/weather" does not. The first pair is written out so that the compiler can
    // deduce the type of the others.
    for (auto [name, program] : {std::pair("Building-Full-PBR", "lit/weather"),
                                 {"Terrain-Full-PBR", "lit/land/weather"},
                                 {"t4m_terrain01", "lit/land/weather"},
                                 {"Light BlinnPhong RSKY Weather Wind", "lit/wind"},
                                 {"Light BlinnPhong RSKY Weather Mega", "lit/weather"},
                                 {"Light BlinnPhong RSKY Weather", "lit/weather"},
                                 {"Light BlinnPhong RSKY", "lit"},
                                 {"Light BlinnPhong RMC", "lit"},
                                 {"Light BlinnPhong", "lit"},
                                 {"Light BlinnPhong Terrain", "lit/land"},
                                 {"Light BlinnPhong Terrain Weather", "lit/land/weather"}})
        entries.push_back({std::string("X_Shader/B_Scene/") + name,
                           program,
                           c_geometry,
                           1,
                           std::string_view(program).starts_with("lit/land") ? land : properties,
                           {"_ALPHATEST_ON", "_WEATHER_WETNESS", "_WEATHER_SNOW"}});
    // Drawn in the transparent queue, so c_blended stands in place of c_solid. These two have no
    // keywords.
    for (auto [name, program] : {std::pair("Cloud Parallax", "lit/clouds"), {"wate02", "water"}})
        entries.push_back(
            {std::string("X_Shader/B_Scene/") + name, program, c_transparent, 1,
             c_picture + c_blended +
                 Properties{Tint("_TintColor"), Vector("_DitherFadeAnimaParams"), Picture("_ReflectionTex"),
                            Picture("_RefractionTex"), Float("_ReflectionShare", 1),
                            Float("_RefractionShare", 1), Float("_FogOn", 1)}});
    return entries;
}

// Makes two entries for each kind of character surface, with and without the pass that shows
// hidden parts, then two effects that have no such partner.
std::vector<ShaderEntry> CharacterShaders()
{
    const Properties light{Float("_EnabledCustomLight"), Vector("_LightDir"), Tint("_LightColor"),
                           Float("_LightCameraDir")};
    // Names are compared letter by letter, so a changed spelling here is another property with
    // another id.
    const Properties effects{Float("_Cutoff", 0.5f),
                             Float("_AlphaTexOn"),
                             Float("_Saturation", 1),
                             Vector("_FadeParameter"),
                             Vector("_DissolveParameter"),
                             Float("_DissolveThreshold"),
                             Tint("_DissolveEdgeColor", {1, 0.6f, 0.25f, 1}),
                             Tint("_RimColor", Vector4(0)),
                             Vector("_HitRimParameter"),
                             Float("_FresnelOn"),
                             Tint("_FresnelColor"),
                             Float("_FresnelPower", 1),
                             Float("_FresnelWidth"),
                             Float("_Frozen"),
                             Vector("_FrozenParameter"),
                             Tint("_FrozenRimColor"),
                             Tint("_FrezzeColor"),
                             Float("_Frezz"),
                             Float("_ElectricFlow"),
                             Tint("_ElectricFlowColor"),
                             Float("_ElectricFlowColorStrength"),
                             Float("_ElectricFlowWidth"),
                             Float("_ElectricFlowPowStrength"),
                             Picture("_ElectricFlowFlowTex1"),
                             Picture("_ElectricFlowFlowTex2"),
                             Vector("_ElectricFlowFlowSpeed"),
                             Vector("_ElectricFlowFlowSpeed1"),
                             Float("_Shining"),
                             Tint("_ShiningRimColor"),
                             Tint("_ShiningUpColor"),
                             Float("_ShiningStrength"),
                             Float("_ShiningUpIntensity"),
                             Vector("_ModelFadeParam"),
                             Vector("_ModelFadeWaveParam"),
                             Float("_ModelFadePreview"),
                             Float("_ClipAngel")};
    const Properties colors{Float("_MultiColorEnabled"), Picture("_MultiColorMask"), Tint("_MultiColorR"),
                            Tint("_MultiColorG"),        Tint("_MultiColorB"),       Tint("_RepColor")};
    // Only the kinds that append this list declare its properties; Grey and YinYang do without.
    const Properties scattering{Tint("_DiffuseScatteringColor", Vector4(0)),
                                Float("_DiffuseScatteringExponent", 8), Float("_DiffuseScatteringOffset"),
                                Vector("_DiffuseScatteringDir")};
    const Properties flash{Tint("_FlashColor", {0, 0, 0, 1}), Float("_ColorRange"), Float("_MatCapPower", 1)};
    // Common to every kind below and to Dissolve. GhostEye leaves out c_solid and colors and takes
    // c_blended instead.
    const Properties body = c_picture + c_solid + light + effects + colors;
    const std::vector<std::string> keywords{"_USE_CHARACTER_EFFECT", "_MULTICOLOR",         "_QUALITY_HIGH",
                                            "_QUALITY_MIDDLE",       "_QUALITY_LOW",        "_ALPHATEST_ON",
                                            "_ALPHABLEND_ON",        "_ALPHAPREMULTIPLY_ON"};
    // The program is a std::string, unlike in the interface rows, because the loop appends "/xray"
    // to it. The two fur kinds differ only in name and in the default of _UseFur, 1 against 0.
    const std::tuple<const char*, std::string, Properties> kinds[] = {
        {"PBR/Standard", "character", body + flash + scattering},
        {"Fur/FurUnlit", "character/fur", body + scattering + Properties{Float("_UseFur", 1)}},
        {"Fur/LowFurUnlit", "character/fur", body + scattering + Properties{Float("_UseFur")}},
        {"Hair/CharactarNewHair", "character", body + scattering},
        {"Hair/CharactarLowHair", "character", body + scattering},
        {"Grey", "character/grey", body + flash},
        {"YinYang", "character/yinyang", body + flash}};
    std::vector<ShaderEntry> entries;
    for (const auto& [name, program, properties] : kinds)
    {
        // "Fur/FurUnlit" becomes "X_Shader/C_Charactar/Fur/FurUnlit" with the program
        // "character/fur". Its partner has "Xray" at the end of the name and the program
        // "character/fur/xray".
        const std::string whole = std::string("X_Shader/C_Charactar/") + name;
        entries.push_back({whole, program, c_geometry, 1, properties, keywords});
        // The last two arguments are isBuiltIn and glowsBehindWalls. The second pass is the one
        // that shows hidden parts, so the 2 and the true belong together.
        entries.push_back(
            {whole + "Xray", program + "/xray", c_geometry, 2, properties, keywords, false, true});
    }
    entries.push_back({"X_Shader/D_Effect/Dissolve", "character/dissolve", c_geometry, 1, body, keywords});
    entries.push_back({"X_Shader/D_Effect/GhostEye", "character/ghost", c_transparent, 1,
                       c_picture + c_blended + light + effects, keywords});
    return entries;
}

// The two entries differ only in name and program. Their colour is _TintColor, so the list does
// not start with c_picture, which would declare _Color.
std::vector<ShaderEntry> ParticleShaders()
{
    const Properties properties = Properties{Picture("_MainTex"), Tint("_TintColor")} + c_blended +
                                  Properties{Tint("_FresnelColor"), Float("_ClipAngel")};
    const std::vector<std::string> keywords{"_ALPHATEST_ON", "_ALPHABLEND_ON", "_ALPHAPREMULTIPLY_ON"};
    return {{"X_Shader/D_Particles/Particles", "particle", c_transparent, 1, properties, keywords},
            {"X_Shader/D_Particles/Particles Desaturate", "particle/grey", c_transparent, 1, properties,
             keywords}};
}

// Every entry here is blended, sits in the transparent queue and shares one base list; each row
// adds only its own properties.
std::vector<ShaderEntry> InterfaceShaders()
{
    const Properties common = c_picture + c_blended + Properties{Float("_UseUIAlphaClip")};
    const Properties fade{Vector("_FadeParam")};
    // Rows may repeat a name of the common list to change its default. ModelStenil does:
    // _StencilOp comes first with 0 from c_blended and then with c_replace, so the default ends as
    // 2.
    const std::tuple<const char*, const char*, Properties> kinds[] = {
        {"Gray", "interface/gray", {Float("_Saturation")}},
        {"MaskGray", "interface/mask", {Picture("_MaskTex"), Float("_Saturation", 1)}},
        {"MaskRotate",
         "interface/maskrotate",
         {Picture("_MaskTex"), Float("_RotateSpeed"), Float("_Saturation", 1)}},
        {"GaussianBlur", "interface/dim", {Float("_Radius", 3)}},
        {"Blur", "interface/blur", {Float("_Radius", 3)}},
        {"Dissovle",
         "interface/dissolve",
         {Picture("_DissolveTex"), Tint("_DissolvEdgeColor"), Tint("_EdgeColor"), Float("_DissolveFactor1"),
          Float("_DissolveFactor2"), Float("_DissolvePower")}},
        {"Emoji", "interface/emoji", {Float("_CellAmount", 1), Float("_Speed"), Float("_MaxUVX", 1)}},
        {"FrameAnimation",
         "interface/frames",
         {Float("_XCount", 1), Float("_YCount", 1), Float("_Speed"), Float("_Luminance", 1), Float("_STime"),
          Float("_Saturation", 1)}},
        {"GuideMask", "interface/guide", {Float("_MaskType"), Float("_ScreenWidth"), Vector("_Origin")}},
        {"EffectAdditive", "interface/additive", {Float("_Range"), Float("_ShowRange")}},
        {"SimpleTween",
         "interface/tween",
         {Float("_SpeedMove"), Float("_SpeedFade"), Float("_ArangeX"), Float("_ArangeY"),
          Float("_Frequency")}},
        {"ModelStenil", "interface/stencil", {Float("_StencilOp", c_replace)}},
        {"FadeAnimeViaTexture", "interface/fade", fade},
        {"AvatarSoft", "interface/soft", {}},
        {"Distort", "interface/shine", {}}};
    std::vector<ShaderEntry> entries;
    for (const auto& [name, program, own] : kinds)
        entries.push_back({std::string("X_Shader/G_GUI/") + name,
                           program,
                           c_transparent,
                           1,
                           common + own,
                           {"UI_ALPHACLIP", "EMOJI_ANIMATION"}});
    return entries;
}

// Each image shader gets _MainTex and the properties of its row, but none of the blend, depth or
// stencil properties that Writing declares.
std::vector<ShaderEntry> ImageShaders()
{
    // Used by two names with the program "image/radial", of which only one is built in.
    const Properties radial{Float("_BlurFactor"), Vector("_BlurCenter"), Picture("_BlurTex"),
                            Float("_LerpFactor")};
    const Properties focus{Vector("_Focus", {10, 5.6f, 50, 4})};
    // Rows are filled in this order. The flag isBuiltIn stands last with a default, so that a row
    // gives it only when Shader::Find must be able to make the shader without a file.
    struct Kind
    {
        const char *name, *program;
        int passCount;
        Properties own;
        bool isBuiltIn = false;
    };
    // FastBloom and PostBloom have the same program, passes and properties, but only PostBloom can
    // be made by Shader::Find, like the other rows that end in true.
    const Kind kinds[] = {
        {"X_Shader/P_PosEffect/FastBlur", "image/fastblur", 3, {Vector("_Parameter")}},
        {"X_Shader/P_PosEffect/FastBloom",
         "image/bloom",
         3,
         {Float("_Threshhold"), Float("_Intensity"), Vector("_Parameter"), Picture("_Bloom")}},
        {"X_Shader/P_PosEffect/ColorCorrectionEffect",
         "image/saturation",
         1,
         {Picture("_RampTex"), Float("_Saturation", 1)}},
        {"X_Shader/P_PosEffect/DepthOfFieldHdr", "image/depthoffield", 1, focus},
        {"X_Shader/P_PosEffect/CrossFlareCutoff",
         "image/glarecutoff",
         1,
         {Float("_LumCutoff", 0.85f), Float("_Lum", 1), Float("_Intensity", 1)}},
        {"X_Shader/P_PosEffect/CrossFlareBlur",
         "image/glareblur",
         1,
         {Vector("_Off1"), Vector("_Off2"), Vector("_Off3"), Vector("_Off4"), Vector("_BlurOffset"),
          Vector("_Weight1"), Vector("_Weight2")}},
        {"X_Shader/P_PosEffect/CrossFlareBlend",
         "image/glareblend",
         1,
         {Picture("_BlurTexH"), Picture("_BlurTexV")}},
        {"X_Shader/P_PosEffect/PosEffectCameraUnreal", "image/luminosity", 1, {Float("_LuminosityAmount")}},
        {"Hidden/LensFlareCreate",
         "image/flares",
         1,
         {Tint("colorA"), Tint("colorB"), Tint("colorC"), Tint("colorD")}},
        {"Hidden/BlendForBloom", "image/blend", 11, {Float("_Intensity", 1), Picture("_ColorBuffer")}},
        {"Hidden/BlurAndFlares",
         "image/blurflares",
         5,
         {Vector("_Offsets"), Vector("_Threshhold"), Tint("_TintColor"), Float("_Saturation", 1),
          Float("_StretchWidth")}},
        {"Hidden/BrightPassFilter2", "image/bright", 2, {Vector("_Threshhold")}},
        {"Custom/SimpleBlurEffect", "image/simpleblur", 1, {Float("_BlurRadius", 1)}, true},
        {"UlmShader/PostEffect/RadialBlurShader2", "image/radial", 2, radial, true},
        {"UlmShader/Distort",
         "image/distort",
         1,
         {Picture("_NoiseTex"), Float("_DistortTimeFactor"), Float("_DistortStrength")},
         true},
        {"Hidden/Custom/Grayscale", "image/greyblend", 1, {Float("_Blend")}},
        {"Hidden/Custom/RadialBlur", "image/radial", 2, radial},
        {"Hidden/PostBloom",
         "image/bloom",
         3,
         {Float("_Threshhold"), Float("_Intensity"), Vector("_Parameter"), Picture("_Bloom")},
         true},
        {"Hidden/PostDepthOfField", "image/depthoffield", 1, focus, true},
        {"Hidden/Opaque", "image/opaque", 1, {}, true}};
    std::vector<ShaderEntry> entries;
    for (const Kind& kind : kinds)
        entries.push_back({kind.name,
                           kind.program,
                           c_geometry,
                           kind.passCount,
                           Properties{Picture("_MainTex")} + kind.own,
                           {},
                           kind.isBuiltIn});
    return entries;
}

// Collects the remaining shaders. "Hidden/Lit" must stay among them: Shader::OnAfterRead falls
// back to it for an unknown name, and without it such a shader would be left with no program and
// no properties.
std::vector<ShaderEntry> PlainShaders()
{
    // ZWrite without the underscore is a property of its own beside the _ZWrite of c_solid, as ids
    // go by the exact name.
    const Properties outline{Float("_AlphaThreshold", 0.5f), Float("ZWrite", 1), Float("_OffsetUnits"),
                             Float("_VertexOffsetAlongNormal")};
    // Empty braces before a final true mean no keywords; they hold the place so that the true
    // reaches isBuiltIn.
    return {{"Hidden/Internal-Colored",
             "colored",
             c_transparent,
             1,
             Properties{Tint("_Color")} + c_blended,
             {},
             true},
            {"X_Shader/A_Default/Color-Outline", "outline", c_geometry, 1, c_picture + c_solid + outline},
            {"X_Shader/A_Default/FastShadowsProj",
             "projected",
             c_geometry,
             1,
             {Picture("_ShadowTex"), Float("_Strength", 0.6f)}},
            {"X_Shader/A_Default/FastShadowsProjCollect", "shadow", c_geometry, 1, c_solid},
            {"Skybox/Panorama",
             "skybox",
             c_geometry,
             1,
             {Picture("_MainTex"), Tint("_Tint"), Tint("_TintColor", {0.5f, 0.5f, 0.5f, 0.5f}),
              Float("_Exposure", 1), Float("_Stars")},
             {},
             true},
            {"Hidden/Lit", "lit", c_geometry, 1, c_picture + c_solid, {}, true},
            {"Hidden/Sprite", "sprite", c_transparent, 1, c_picture + c_blended, {}, true},
            {"Hidden/Interface", "interface", c_transparent, 1, c_picture + c_blended, {}, true},
            {"Hidden/TextMesh",
             "interface/textmesh",
             c_transparent,
             1,
             c_picture +
                 Properties{Tint("_FaceColor"), Tint("_OutlineColor", {0, 0, 0, 1}), Float("_OutlineWidth"),
                            Tint("_UnderlayColor", {0, 0, 0, 0.5f})} +
                 c_blended,
             {"OUTLINE_ON", "UNDERLAY_ON"},
             true}};
}

// If two groups had the same name, the earlier group would win, since FindShaderEntry stops at the
// first match.
std::vector<ShaderEntry> MakeEntries()
{
    std::vector<ShaderEntry> all;
    for (auto&& group : {SceneShaders(), CharacterShaders(), ParticleShaders(), InterfaceShaders(),
                         ImageShaders(), PlainShaders()})
        all.insert(all.end(), group.begin(), group.end());
    return all;
}
} // namespace

const std::vector<ShaderEntry>& ShaderEntries()
{
    // Made at the first call, once even when several threads ask at the same time.
    static const std::vector<ShaderEntry> s_entries = MakeEntries();
    return s_entries;
}

// The count may come from a file that names its own program, so it is held to 0 to 16: -1 gives 0
// and 40 gives 16.
int PassesOf(const Shader& shader)
{
    return std::clamp(shader.passCount, 0, 16);
}

// Keywords count as well, since they share their ids with property names. This walks the table
// entry by entry, which PropertyId does only for a script's name that has no id yet. Properties
// that a shader file declares for itself are not seen here.
bool IsShaderName(std::string_view name)
{
    return std::ranges::any_of(ShaderEntries(),
                               [&](const ShaderEntry& entry)
                               {
                                   return std::ranges::count(entry.properties, name, &ShaderProperty::name) ||
                                          std::ranges::count(entry.keywords, name);
                               });
}

// Needs the whole name in exact case: "X_Shader/G_GUI/Blur" is found, while "Blur" alone gives
// null.
const ShaderEntry* FindShaderEntry(std::string_view name)
{
    for (const ShaderEntry& entry : ShaderEntries())
        if (entry.name == name)
            return &entry;
    return nullptr;
}
