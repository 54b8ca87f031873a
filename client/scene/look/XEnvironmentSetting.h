#pragma once

#include "client/scene/look/InForce.h"
#include "engine/rendering/effects/PostProcessProfile.h"
#include "engine/rendering/light/Environment.h"

/// A scene's look: fog, tint, sun, sky and what stands there in which mood. The scene's author prepares a set for
/// each time of day and weather; the present one is blended in, a little in each frame, while its scene is in force.
class XEnvironmentSetting : public Component
{
    REGISTERED(XEnvironmentSetting)

public:
    enum class WeatherType : std::int32_t
    {
        NONE = 0,
        WATER = 1,
        SNOW = 2,
        WATER2 = 3,
        WATER3 = 4
    };
    enum class DayandNightType : std::int32_t
    {
        Day = 0,
        Night = 1,
        Nightfall = 2,
        Water = 3
    };
    enum class MaterialQuality : std::int32_t
    {
        LOW = 0,
        MID = 1,
        HIGH = 2
    };

    class ObjectActive : public Counted
    {
        REGISTERED(ObjectActive)

    public:
        Ref<SceneObject> gameObject;
        bool active = false;
    };
    using ObjectActives = std::vector<Ref<ObjectActive>>;

    /// Stored for content only.
    class BloomParameter : public Counted
    {
        REGISTERED(BloomParameter)

    public:
        bool actived = false, parActived = false;
        float threshold = 0.1f, intensity = 0.9f, blurSize = 3;
        std::int32_t blurIterations = 1;
        bool tonemappingEnabled = true;
        Vector3 tonemapping{2, -0.1f, 0.35f};
    };

    /// The look at one time of day in one weather.
    class WeatherDayandnight : public Counted
    {
        REGISTERED(WeatherDayandnight)

    public:
        DayandNightType dayandNightType = DayandNightType::Day;
        WeatherType weatherType = WeatherType::NONE;
        float weatherChangeSpeed = 3; ///< a second
        ObjectActives obejctActives;
        Ref<Material> skyboxMaterial;
        std::vector<Ref<Material>> otherMaterials;
        Color sunColor = c_white;
        float sunIntensity = 1;
        float hfogStart = 0.1f, hfogEnd = 0.1f; ///< fog by height
        Color hfogColor = c_white;
        float lfogStart = 0.1f, lfogEnd = 0.1f; ///< fog by distance
        Color lfogColor = c_white;
        float lfogPower = 0;
        Color envColor = c_white;
        Ref<PostProcessProfile> ppv2;
        Ref<BloomParameter> bloomParameter;
    };

    static XEnvironmentSetting* current() { return s_inForce.Get(); }
    static State<std::vector<std::string>> shadersName;    ///< of the shaders that scenes are made with
    static inline State<std::vector<Ref<Shader>>> shaders; ///< those that the first scene found

    // The scene as it looks now. Materials are blended in place.
    Ref<Material> skyboxMaterial;
    std::vector<Ref<Material>> otherMaterials;
    Ref<Light> sunSource;
    Ref<Light> shadowsLight; ///< only tells shadows their direction
    float hfogStart = 0.1f, hfogEnd = 0.1f;
    Color hfogColor = c_white;
    float lfogPower = 0;
    Color envColor = c_white;

    // What is wanted. Stories write these directly.
    DayandNightType dayandNightType = DayandNightType::Day;
    WeatherType weatherType = WeatherType::NONE;
    MaterialQuality materialQuality = MaterialQuality::HIGH;

    float weatherFadeSpeed = 3;  ///< of the blend, a second
    float weatherFadeValue = 0;  ///< how strong the weather is, 0 to 1
    ObjectActives obejctActives; ///< applied at the start
    Ref<BloomParameter> bloomParameter = New<BloomParameter>();
    std::vector<Ref<WeatherDayandnight>> parameter;

    Ref<WeatherDayandnight> toParameter;                               ///< being blended in
    Ref<WeatherDayandnight> defaultParameter;                          ///< the authored look
    Ref<WeatherDayandnight> areaParameter = New<WeatherDayandnight>(); ///< where the player stands
    bool isUseAreaParameter = false;
    bool isUseAreaColorParameter = false; ///< otherwise white stands for no colour

    /// The tint that cameras start from.
    Color GetCurColor() const;
    void SetAreaParameter(float plfogStart, float plfogEnd, float phfogStart, float phfogEnd, bool isInArea);
    void SetAreaColorParameter(bool useColor, Color plfogColor, Color hfogColor, Color envColor);
    std::int32_t GetCurWeatherType() const { return static_cast<std::int32_t>(weatherType); }
    std::int32_t GetCurDayandNightType() const { return static_cast<std::int32_t>(dayandNightType); }
    /// Picks the set that fits what is wanted best.
    void ChangeCheckEnvParameter();
    /// Whether the look of a scene decides on the values, also of one that is hidden just now.
    static bool Blends(const Material& material);
    static bool Blends(const Light& light);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    static inline InForce<XEnvironmentSetting> s_inForce;
    static inline State<std::vector<Ref<XEnvironmentSetting>>> s_existing;

    /// The material as its author made it, if a scene blends it in place.
    static const Material* FindAuthored(const Material* material);
    static Ref<Material> CopyOf(const Ref<Material>& material);
    static std::vector<Ref<Material>> CopiesOf(const std::vector<Ref<Material>>& materials);

    bool usesArea() const { return weatherType == WeatherType::NONE && isUseAreaParameter && areaParameter; }
    WeatherDayandnight& AreaLook();
    /// Colour of the area, or else of the set.
    Color FogColor(Color WeatherDayandnight::*color) const;
    Ref<WeatherDayandnight> AuthoredLook() const;
    WeatherDayandnight* FindParameter() const;
    void EnvParameterUpdate();
    /// Calls `visit` with each material that is blended and its target.
    void ForEachBlend(const std::function<void(Material&, const Material&)>& visit) const;
    void OnWeatherUpdate();
    void MaterialQualityUpdate();

    DayandNightType m_LastdayandNightType = DayandNightType::Day;
    WeatherType m_LastWeatherType = WeatherType::NONE;
    WeatherType m_fallen = WeatherType::NONE; ///< what lies on the ground
    MaterialQuality m_LastmaterialQuality = MaterialQuality::HIGH;
};

ENUMERATION(XEnvironmentSetting::WeatherType)
ENUMERATION(XEnvironmentSetting::DayandNightType)
ENUMERATION(XEnvironmentSetting::MaterialQuality)
