/*
 * Blends the light, fog, materials and weather of a scene towards a target look and passes the
 * results to the shaders. Start stores the authored state as defaultParameter; FindParameter picks
 * the target by time of day and weather, and Update moves the live values towards it, for the
 * setting in force only. s_existing lists the settings from creation to destruction, so that
 * scenes sharing a material can find its authored copy, and OnDestroy writes the authored
 * properties back.
 */
#include "client/scene/look/XEnvironmentSetting.h"

#include "client/scene/look/HighFog.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

using Setting = XEnvironmentSetting;

REGISTER_ENUM(XEnvironmentSetting::WeatherType)
{
    c.Value("NONE", Setting::WeatherType::NONE);
    c.Value("WATER", Setting::WeatherType::WATER);
    c.Value("SNOW", Setting::WeatherType::SNOW);
    c.Value("WATER2", Setting::WeatherType::WATER2);
    c.Value("WATER3", Setting::WeatherType::WATER3);
}

REGISTER_ENUM(XEnvironmentSetting::DayandNightType)
{
    c.Value("Day", Setting::DayandNightType::Day);
    c.Value("Night", Setting::DayandNightType::Night);
    c.Value("Nightfall", Setting::DayandNightType::Nightfall);
    c.Value("Water", Setting::DayandNightType::Water);
}

REGISTER_ENUM(XEnvironmentSetting::MaterialQuality)
{
    c.Value("LOW", Setting::MaterialQuality::LOW);
    c.Value("MID", Setting::MaterialQuality::MID);
    c.Value("HIGH", Setting::MaterialQuality::HIGH);
}

REGISTER(XEnvironmentSetting::ObjectActive, Counted)
{
    c.Field<&Setting::ObjectActive::gameObject>("gameObject");
    c.Field<&Setting::ObjectActive::active>("active");
}

REGISTER(XEnvironmentSetting::BloomParameter, Counted)
{
    using Bloom = Setting::BloomParameter;
    c.Field<&Bloom::actived>("actived");
    c.Field<&Bloom::parActived>("parActived");
    c.Field<&Bloom::threshold>("threshold");
    c.Field<&Bloom::intensity>("intensity");
    c.Field<&Bloom::blurSize>("blurSize");
    c.Field<&Bloom::blurIterations>("blurIterations");
    c.Field<&Bloom::tonemappingEnabled>("tonemappingEnabled");
    c.Field<&Bloom::tonemapping>("tonemapping");
}

REGISTER(XEnvironmentSetting::WeatherDayandnight, Counted)
{
    using Look = Setting::WeatherDayandnight;
    c.Field<&Look::obejctActives>("obejctActives");
    c.Field<&Look::dayandNightType>("dayandNightType");
    c.Field<&Look::weatherType>("weatherType");
    c.Field<&Look::weatherChangeSpeed>("weatherChangeSpeed");
    c.Field<&Look::skyboxMaterial>("skyboxMaterial");
    c.Field<&Look::otherMaterials>("otherMaterials");
    c.Field<&Look::sunColor>("sunColor");
    c.Field<&Look::sunIntensity>("sunIntensity");
    c.Field<&Look::hfogStart>("hfogStart");
    c.Field<&Look::hfogEnd>("hfogEnd");
    c.Field<&Look::hfogColor>("hfogColor");
    c.Field<&Look::lfogStart>("lfogStart");
    c.Field<&Look::lfogEnd>("lfogEnd");
    c.Field<&Look::lfogColor>("lfogColor");
    c.Field<&Look::lfogPower>("lfogPower");
    c.Field<&Look::envColor>("envColor");
    c.Field<&Look::ppv2>("ppv2");
    c.Field<&Look::bloomParameter>("bloomParameter");
}

REGISTER(XEnvironmentSetting, Component)
{
    c.Property<&Setting::current>("current");
    c.Static<&Setting::shadersName>("shadersName");
    c.Static<&Setting::shaders>("shaders");
    c.Field<&Setting::skyboxMaterial>("skyboxMaterial");
    c.Field<&Setting::otherMaterials>("otherMaterials");
    c.Field<&Setting::sunSource>("sunSource");
    c.Field<&Setting::shadowsLight>("shadowsLight");
    c.Field<&Setting::hfogStart>("hfogStart");
    c.Field<&Setting::hfogEnd>("hfogEnd");
    c.Field<&Setting::hfogColor>("hfogColor");
    c.Field<&Setting::lfogPower>("lfogPower");
    c.Field<&Setting::envColor>("envColor");
    c.Field<&Setting::dayandNightType>("dayandNightType");
    c.Field<&Setting::weatherType>("weatherType");
    c.Field<&Setting::weatherFadeSpeed>("weatherFadeSpeed");
    c.Field<&Setting::weatherFadeValue>("weatherFadeValue");
    c.Field<&Setting::materialQuality>("materialQuality");
    c.Field<&Setting::obejctActives>("obejctActives");
    c.Field<&Setting::bloomParameter>("bloomParameter");
    c.Field<&Setting::parameter>("parameter");
    c.Field<&Setting::toParameter>("toParameter");
    c.Field<&Setting::defaultParameter>("defaultParameter");
    c.Field<&Setting::areaParameter>("areaParameter");
    c.Field<&Setting::isUseAreaParameter>("isUseAreaParameter");
    c.Field<&Setting::isUseAreaColorParameter>("isUseAreaColorParameter");
    c.Field<&Setting::m_LastdayandNightType>("m_LastdayandNightType");
    c.Field<&Setting::m_LastWeatherType>("m_LastWeatherType");
    c.Field<&Setting::m_LastmaterialQuality>("m_LastmaterialQuality");
    c.Operation<&Setting::GetCurColor>("GetCurColor");
    c.Operation<&Setting::SetAreaParameter>("SetAreaParameter");
    c.Operation<&Setting::SetAreaColorParameter>("SetAreaColorParameter");
    c.Operation<&Setting::GetCurWeatherType>("GetCurWeatherType");
    c.Operation<&Setting::GetCurDayandNightType>("GetCurDayandNightType");
    c.Operation<&Setting::ChangeCheckEnvParameter>("ChangeCheckEnvParameter");
}

namespace
{
const PropertyId c_hfogStart("_HFogStart"), c_hfogEnd("_HFogEnd"), c_hfogColor("_HFogColor"),
    c_envColor("_XEnvColor"), c_lfogPower("_lFogPower"), c_weatherFade("X_GLOBAL_XWEATHER_FADE"),
    c_snowOn("_XSnowOn"), c_wetnessOn("_XWetnessOn");

/// Switching an object may change the list.
template <class F>
void ForEachObject(const Setting::ObjectActives& switches, F&& visit)
{
    // An index and a size read anew at each step stay valid when the list grows or shrinks, which
    // iterators would not. The Ref keeps the entry alive during the visit.
    for (std::size_t i = 0; i < switches.size(); ++i)
        if (const Ref<Setting::ObjectActive> entry = switches[i]; entry && entry->gameObject)
            visit(*entry->gameObject, entry->active);
}
} // namespace

// Read by a Start that finds the list of shaders empty; names added after that have no effect
// while the list is filled.
State<std::vector<std::string>> Setting::shadersName = std::vector<std::string>{
    "X_Shader/B_Scene/Light BlinnPhong RSKY Weather Wind",
    "X_Shader/B_Scene/Light BlinnPhong RSKY Weather Mega",
    "X_Shader/B_Scene/Light BlinnPhong RSKY Weather",
    "X_Shader/B_Scene/Light BlinnPhong RSKY",
    "X_Shader/B_Scene/Light BlinnPhong RMC",
    "X_Shader/B_Scene/Light BlinnPhong",
    "X_Shader/B_Scene/Light BlinnPhong Terrain",
    "X_Shader/B_Scene/Light BlinnPhong Terrain Weather",
    "X_Shader/B_Scene/wate02",
};

Color Setting::GetCurColor() const
{
    // This is the goal of the blend, not the colour reached so far. Before a look is chosen, the
    // setting's own colour stands in.
    return toParameter ? FogColor(&WeatherDayandnight::envColor) : envColor;
}

Color Setting::FogColor(Color WeatherDayandnight::*color) const
{
    // White in the area's look means that no colour was given, so the target look's colour is
    // used. With isUseAreaColorParameter, white counts as a colour like the others. Callers must
    // make sure that toParameter is set.
    const bool isGiven = usesArea() && (isUseAreaColorParameter || areaParameter->*color != c_white);
    return isGiven ? areaParameter->*color : toParameter->*color;
}

Setting::WeatherDayandnight& Setting::AreaLook()
{
    if (!areaParameter) // scripts may clear it
        areaParameter = New<WeatherDayandnight>();
    return *areaParameter;
}

void Setting::SetAreaParameter(float plfogStart, float plfogEnd, float phfogStart, float phfogEnd,
                               bool isInArea)
{
    // These are goals too: the next updates fade towards them. The values are stored even when
    // isInArea is false.
    WeatherDayandnight& look = AreaLook();
    look.lfogStart = plfogStart;
    look.lfogEnd = plfogEnd;
    look.hfogStart = phfogStart;
    look.hfogEnd = phfogEnd;
    isUseAreaParameter = isInArea;
}

void Setting::SetAreaColorParameter(bool useColor, Color plfogColor, Color hfogColor, Color envColor)
{
    isUseAreaColorParameter = useColor;
    WeatherDayandnight& look = AreaLook();
    look.lfogColor = plfogColor;
    look.hfogColor = hfogColor;
    look.envColor = envColor;
}

void Setting::OnCreate()
{
    // Unlike s_inForce, this list keeps disabled settings, whose authored copies are still needed.
    s_existing.stored().emplace_back(this);
}

void Setting::OnEnable()
{
    s_inForce.Add(this);
}

void Setting::OnDisable()
{
    // Asked before the removal, because afterwards current() would name another setting.
    const bool wasInForce = current() == this;
    s_inForce.Remove(this);
    m_LastWeatherType = WeatherType::NONE; // so that the weather comes in anew
    // A setting that was not in force must not reset the shader values, since they belong to
    // another one.
    if (!wasInForce)
        return;
    ShaderGlobals::SetColor(c_hfogColor, {hfogColor.r, hfogColor.g, hfogColor.b, 0});
    ShaderGlobals::SetColor(c_envColor, c_white);
    ShaderGlobals::SetFloat(c_lfogPower, 0);
    ShaderGlobals::SetFloat(c_weatherFade, 0); // the next scene may have no weather at all
}

// Looks for a setting that blends this material and returns the copy made before blending, or null
// if there is none. The live material may be halfway between two looks, so its own values can't be
// trusted as the authored ones.
const Material* Setting::FindAuthored(const Material* material)
{
    for (const Ref<Setting>& scene : s_existing.stored())
    {
        const Ref<WeatherDayandnight> authored = scene->defaultParameter;
        if (!authored) // before the first frame, and when scripts clear it
            continue;
        if (scene->skyboxMaterial == material)
            return authored->skyboxMaterial;
        const auto& blended = scene->otherMaterials;
        const auto at =
            static_cast<std::size_t>(std::find(blended.begin(), blended.end(), material) - blended.begin());
        // A material that wasn't found has the index blended.size() and fails this test. The
        // authored list may also be shorter: with three blended materials and two copies, the
        // third gives no result here and the search goes on.
        if (at < std::min(blended.size(), authored->otherMaterials.size()))
            return authored->otherMaterials[at];
    }
    return nullptr;
}

Ref<Material> Setting::CopyOf(const Ref<Material>& material)
{
    if (!material)
        return nullptr;
    const Material* authored = FindAuthored(material);
    return (authored ? authored : material.get())->Copy();
}

std::vector<Ref<Material>> Setting::CopiesOf(const std::vector<Ref<Material>>& materials)
{
    // Null entries stay in the list as null, so that each copy keeps the index of its original and
    // ForEachBlend can pair them.
    std::vector<Ref<Material>> copies;
    std::transform(materials.begin(), materials.end(), std::back_inserter(copies), &CopyOf);
    return copies;
}

void Setting::Start()
{
    if (shadowsLight)
        shadowsLight->sceneObject()->SetActive(false);
    // The list is static, so later scenes use the shaders found by the first.
    if (shaders.empty())
        std::transform(shadersName.begin(), shadersName.end(), std::back_inserter(shaders), &Shader::Find);
    // This must come before the next call, which falls back to defaultParameter, and before the
    // first blend changes the materials.
    defaultParameter = AuthoredLook();
    ChangeCheckEnvParameter();
    // A set may name the very materials that are blended.
    for (const Ref<WeatherDayandnight>& look : parameter)
        if (look)
        {
            // If target and live material were one object, the target would move along with the
            // blend and the authored values would be lost.
            look->skyboxMaterial = CopyOf(look->skyboxMaterial);
            look->otherMaterials = CopiesOf(look->otherMaterials);
        }
    ForEachObject(obejctActives, [](SceneObject& object, bool active) { object.SetActive(active); });
}

Ref<Setting::WeatherDayandnight> Setting::AuthoredLook() const
{
    Ref<WeatherDayandnight> look = New<WeatherDayandnight>();
    look->skyboxMaterial = CopyOf(skyboxMaterial);
    look->otherMaterials = CopiesOf(otherMaterials);
    if (sunSource)
    {
        // The value beneath is read, so that an override in force at this moment is not stored as
        // authored.
        look->sunColor = sunSource->color.beneath();
        look->sunIntensity = sunSource->intensity.beneath();
    }
    look->hfogColor = hfogColor;
    look->hfogStart = hfogStart;
    look->hfogEnd = hfogEnd;
    const Environment& environment = Environment::Of(*this);
    look->lfogColor = environment.fogColor.beneath();
    look->lfogStart = environment.fogStart.beneath();
    look->lfogEnd = environment.fogEnd.beneath();
    look->lfogPower = lfogPower;
    look->envColor = envColor;
    look->obejctActives = obejctActives;
    look->bloomParameter = bloomParameter;
    return look;
}

void Setting::ChangeCheckEnvParameter()
{
    // The old look is read before toParameter is replaced. Holding it by Ref keeps its list alive
    // while objects are switched.
    const Ref<WeatherDayandnight> before = toParameter, now = toParameter = FindParameter();
    if (!before)
        return;
    // What stays lit must not blink, and its effects would begin anew.
    const auto isKept = [&](const SceneObject& object)
    {
        return now && std::any_of(now->obejctActives.begin(), now->obejctActives.end(),
                                  [&](const Ref<ObjectActive>& entry)
                                  { return entry && entry->active && entry->gameObject == &object; });
    };
    // Objects of the old look go off here whatever their entry says, unless the new look lists
    // them as active. If the old look has A and B and the new one lights B, A goes off and B isn't
    // touched. Switching on is left to EnvParameterUpdate.
    ForEachObject(before->obejctActives,
                  [&](SceneObject& object, bool)
                  {
                      if (!isKept(object))
                          object.SetActive(false);
                  });
}

Setting::WeatherDayandnight* Setting::FindParameter() const
{
    // A set that fits both time of day and weather wins, then the first set with the right time of
    // day, then the default. For Night and SNOW, with sets for Day and SNOW and for Night and
    // NONE, the result is the second set.
    WeatherDayandnight* ofTheDay = nullptr;
    for (const Ref<WeatherDayandnight>& look : parameter)
    {
        if (!look || look->dayandNightType != dayandNightType)
            continue;
        if (look->weatherType == weatherType)
            return look;
        if (!ofTheDay)
            ofTheDay = look;
    }
    return ofTheDay ? ofTheDay : defaultParameter.get();
}

void Setting::Update()
{
    // The shader values are shared by all scenes, so a second writer would overwrite those of the
    // setting in force.
    if (current() != this)
        return;
    EnvParameterUpdate();
    // After the blend, so that they belong to the same frame as its light.
    hfogStart = std::min(hfogStart, hfogEnd);
    if (!HighFog::Insatnce()) // it has a range of its own, which stories change
    {
        ShaderGlobals::SetFloat(c_hfogStart, hfogStart);
        ShaderGlobals::SetFloat(c_hfogEnd, hfogEnd);
    }
    ShaderGlobals::SetColor(c_hfogColor, hfogColor);
    ShaderGlobals::SetColor(c_envColor, envColor);
    ShaderGlobals::SetFloat(c_lfogPower, lfogPower);
    // Runs before the weather values are written below, so that m_fallen and the fade come from
    // the same frame.
    OnWeatherUpdate();
    MaterialQualityUpdate();
    // Another scene may have had weather of its own meanwhile.
    const bool isSnow = m_fallen == WeatherType::SNOW;
    // At most one of the two switches is 1, and every weather except SNOW and NONE counts as wet.
    // They follow m_fallen rather than weatherType, so the old weather keeps its kind while it
    // fades out.
    ShaderGlobals::SetFloat(c_snowOn, isSnow);
    ShaderGlobals::SetFloat(c_wetnessOn, !isSnow && m_fallen != WeatherType::NONE);
    ShaderGlobals::SetFloat(c_weatherFade, weatherFadeValue);
}

void Setting::EnvParameterUpdate()
{
    // A new time of day changes the target at once. A new weather alone waits for OnWeatherUpdate,
    // but if both change together, FindParameter already sees the new weather here.
    if (dayandNightType != m_LastdayandNightType)
    {
        ChangeCheckEnvParameter();
        m_LastdayandNightType = dayandNightType;
    }
    if (!toParameter)
        return;
    // The factor is a share of the way that remains: 0.02 seconds at speed 0.5 give 0.01, so each
    // frame covers one hundredth of the rest and the blend slows towards its end. The clamp keeps
    // a long frame from overshooting.
    const float factor = Clamp01(static_cast<float>(Clock::deltaTime()) * weatherFadeSpeed);
    // The blend goes on from the value beneath an override, so that an override never leaks into
    // it.
    const auto approach = [&](auto& value, auto target) { value = Lerp(value.beneath(), target, factor); };
    if (sunSource)
    {
        approach(sunSource->color, toParameter->sunColor);
        approach(sunSource->intensity, toParameter->sunIntensity);
    }
    // An area replaces the ranges and the power as a whole, while FogColor decides for each colour
    // by itself.
    const WeatherDayandnight& fog = usesArea() ? *areaParameter : *toParameter;
    hfogColor = Lerp(hfogColor, FogColor(&WeatherDayandnight::hfogColor), factor);
    hfogStart = Lerp(hfogStart, fog.hfogStart, factor);
    hfogEnd = Lerp(hfogEnd, fog.hfogEnd, factor);
    lfogPower = Lerp(lfogPower, fog.lfogPower, factor);
    envColor = Lerp(envColor, GetCurColor(), factor);
    Environment& environment = Environment::Of(*this);
    approach(environment.fogColor, FogColor(&WeatherDayandnight::lfogColor));
    approach(environment.fogStart, fog.lfogStart);
    approach(environment.fogEnd, fog.lfogEnd);
    ForEachBlend([factor](Material& material, const Material& target)
                 { material.Lerp(material, target, factor); });
    // Held by Ref, because switching an object may run code that replaces toParameter.
    const Ref<WeatherDayandnight> look = toParameter;
    // Repeated in each update, so an object that other code has switched returns to the state the
    // look gives it.
    ForEachObject(look->obejctActives, [](SceneObject& object, bool active) { object.SetActive(active); });
}

void Setting::ForEachBlend(const std::function<void(Material&, const Material&)>& visit) const
{
    const auto blend = [&](const Ref<Material>& material, const Ref<Material>& target)
    {
        if (material && target)
            visit(*material, *target);
    };
    // Before the first frame, the materials are to stay as they were authored.
    blend(skyboxMaterial, toParameter ? toParameter->skyboxMaterial : skyboxMaterial);
    // Materials and targets are paired by index, so lists of different length are left out as a
    // whole. With three materials and two targets, only the skybox is blended.
    const std::vector<Ref<Material>>& targets = toParameter ? toParameter->otherMaterials : otherMaterials;
    if (otherMaterials.size() == targets.size())
        for (std::size_t i = 0; i < targets.size(); ++i)
            blend(otherMaterials[i], targets[i]);
}

bool Setting::Blends(const Material& material)
{
    // A material counts only if it has a target and its setting is enabled; the setting need not
    // be in force. ForEachBlend can't stop early, so a match is kept until the loops end.
    bool isBlended = false;
    for (const Ref<Setting>& scene : s_existing.stored())
        if (scene->enabled())
            scene->ForEachBlend([&](const Material& blended, const Material&)
                                { isBlended |= &blended == &material; });
    return isBlended;
}

bool Setting::Blends(const Light& light)
{
    // Holds for the sun of an enabled setting, even one that isn't in force.
    return std::ranges::any_of(s_existing.stored(), [&](const Ref<Setting>& scene)
                               { return scene->enabled() && scene->sunSource == &light; });
}

void Setting::OnWeatherUpdate()
{
    if (!toParameter)
        return;
    const float speed = toParameter->weatherChangeSpeed;
    // A negative speed counts as 0, because it would turn the fade around.
    const float step = static_cast<float>(Clock::deltaTime()) * std::max(speed, 0.0f);
    if (weatherType != m_LastWeatherType ||
        weatherType != m_fallen) // it may have ended while the scene was hidden
    {
        // The old weather goes five times as fast as the new one comes.
        weatherFadeValue -= step * 5;
        // Kind and look change only when the old weather is gone, so that snow doesn't turn into
        // wetness in plain sight. At speed 0.5, a full fade is gone after 0.4 seconds and the new
        // weather takes 2 seconds to come. A speed of 0 would never reach the end, so the change
        // is made at once.
        if (weatherFadeValue <= 0 || speed <= 0)
        {
            m_fallen = weatherType;
            ChangeCheckEnvParameter();
            m_LastWeatherType = weatherType;
        }
    }
    else if (weatherType != WeatherType::NONE)
        weatherFadeValue += step;
    // The last step out usually goes below 0 and the last step in above 1.
    weatherFadeValue = Clamp01(weatherFadeValue);
}

void Setting::MaterialQualityUpdate()
{
    // The shaders are touched only when the quality changes, not in each frame.
    if (materialQuality == m_LastmaterialQuality)
        return;
    m_LastmaterialQuality = materialQuality;
    // A quality with the value 0 allows a detail of 100, one with the value 2 allows 300. Names
    // that were not found have left null entries.
    for (const Ref<Shader>& shader : shaders)
        if (shader)
            shader->maximumDetail = 100 * (static_cast<int>(materialQuality) + 1);
}

void Setting::OnDestroy()
{
    // Removed first, because FindAuthored would otherwise find this very setting and no material
    // would be restored.
    std::erase(s_existing.stored(), this);
    // Without a stored look, as when Start never ran, there is nothing to write back.
    if (!defaultParameter)
        return;
    const auto restore = [](const Ref<Material>& material, const Ref<Material>& authored)
    {
        if (material && authored && !FindAuthored(material)) // else another scene goes on with it
            material->CopyPropertiesFrom(*authored);
    };
    restore(skyboxMaterial, defaultParameter->skyboxMaterial);
    const std::vector<Ref<Material>>& authored = defaultParameter->otherMaterials;
    // Either list may be the shorter one, since scripts can change both, so only indices that
    // exist in both are restored.
    for (std::size_t i = 0; i < std::min(otherMaterials.size(), authored.size()); ++i)
        restore(otherMaterials[i], authored[i]);
}
