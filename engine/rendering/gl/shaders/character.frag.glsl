R"glsl(
// People, beasts and what they carry.
in vec3 vBindPosition; // the place in the shape's own space, before its bones move it

/// A place on the surface that goes with it, also where a body's picture is a patch of one colour.
vec2 OnSkin()
{
    return vBindPosition.xy + vBindPosition.z * vec2(0.71, 0.43);
}

uniform float _Saturation;
uniform vec4 _FadeParameter;
uniform vec4 _DissolveParameter;
uniform float _DissolveThreshold;
uniform vec4 _DissolveEdgeColor;
uniform vec4 _RimColor;
uniform vec4 _HitRimParameter;
uniform float _FresnelOn;
uniform vec4 _FresnelColor;
uniform float _FresnelPower;
uniform float _FresnelWidth;
uniform vec4 _FlashColor;
uniform float _ColorRange;
uniform float _MatCapPower; // how much the flash gathers where the body curves, as on polished metal
uniform vec4 _DiffuseScatteringColor;
uniform float _DiffuseScatteringExponent;
uniform float _DiffuseScatteringOffset;
uniform float _EnabledCustomLight;
uniform vec4 _LightDir; // towards the light
uniform vec4 _LightColor;
uniform float _LightCameraDir;
uniform vec4 _RepColor;
uniform vec4 _GlobalRimColor;
uniform float _UseFur;
uniform float KEYWORD_QUALITY_LOW;

#ifdef DYED
// Dyes: the mask's red, green and blue parts take one colour each. Without a mask those are the parts that are red,
// green or blue themselves; skin and linen are not coloured enough for it.
uniform sampler2D _MultiColorMask;
uniform float HAS_MultiColorMask;
uniform vec4 _MultiColorR;
uniform vec4 _MultiColorG;
uniform vec4 _MultiColorB;
#endif

#ifdef AFFECTED
uniform vec4 _ModelFadeParam;     // start and end time, how far a line rises (below 0: it takes away), from where
uniform float _ModelFadePreview;  // shows one moment of it, from 0 to 1, whatever the time is
uniform vec4 _ModelFadeWaveParam; // the line's waves and their height; w: how soft it is
uniform float _Frozen;
uniform vec4 _FrozenParameter; // start and end time; up to where the ice gets, and from where, above the feet
uniform vec4 _FrozenRimColor;
uniform vec4 _FrezzeColor;
uniform float _Frezz;
uniform float _ElectricFlow;
uniform vec4 _ElectricFlowColor;
uniform float _ElectricFlowColorStrength;
uniform float _ElectricFlowWidth;
uniform float _ElectricFlowPowStrength;
uniform vec4 _ElectricFlowFlowSpeed;
uniform vec4 _ElectricFlowFlowSpeed1;
uniform sampler2D _ElectricFlowFlowTex1;
uniform sampler2D _ElectricFlowFlowTex2;
uniform float HAS_ElectricFlowFlowTex1;
uniform float HAS_ElectricFlowFlowTex2;
uniform float _Shining;
uniform vec4 _ShiningRimColor;
uniform vec4 _ShiningUpColor;
uniform float _ShiningStrength;
uniform float _ShiningUpIntensity;
uniform mat4 uLocalToWorld;
#endif
#ifdef XRAY
uniform int uPass;
#endif

/// A colour that someone has chosen takes the place of the surface's own, whose light and dark remain. White leaves all
/// as it is.
vec3 Dyed(vec3 color, vec3 dye)
{
    return min(dye.r, min(dye.g, dye.b)) >= 1.0 ? color : dye * 1.25 * pow(Grey(color), 0.3);
}

#ifdef DYED
vec3 Dyed(vec3 color)
{
    vec3 parts = texture(_MultiColorMask, vUv).rgb;
    if (HAS_MultiColorMask <= 0.0)
    {
        float most = max(color.r, max(color.g, color.b)), least = min(color.r, min(color.g, color.b));
        parts = step(vec3(most), color) * smoothstep(0.4, 0.55, 1.0 - least / max(most, 1e-3));
    }
    vec3 dyed = mix(color, Dyed(color, _MultiColorB.rgb), parts.b * (1.0 - max(parts.r, parts.g)));
    dyed = mix(dyed, Dyed(color, _MultiColorG.rgb), parts.g * (1.0 - parts.r));
    return mix(dyed, Dyed(color, _MultiColorR.rgb), parts.r);
}

#endif

#ifdef AFFECTED
/// One body comes as a line rises over it, another goes.
float CrossFaded()
{
    vec4 fade = _ModelFadeParam;
    float passed = Progress(fade);
    if (_ModelFadePreview > 0.0)
    {
        passed = _ModelFadePreview;
        if (fade.y <= 0.0)
            fade = vec4(0.0, 1.0, 3.0, uLocalToWorld[3].y - 0.5);
    }
    bool comes = fade.z > 0.0;
    if (fade.y <= 0.0 || passed >= 1.0)
        return fade.y <= 0.0 || comes ? 1.0 : 0.0;
    float line = fade.w + passed * abs(fade.z) +
                 sin((vWorld.x + vWorld.z) * _ModelFadeWaveParam.x * 6.2832 + uEye.w * 9.0) * _ModelFadeWaveParam.y;
    float below = clamp((line - vWorld.y) / max(_ModelFadeWaveParam.w, 0.02), 0.0, 1.0);
    return comes ? below : 1.0 - below;
}

vec3 Affected(vec3 color, vec3 normal, float rim)
{
    if (_Frozen > 0.0)
    {
        float height = vWorld.y - uLocalToWorld[3].y;
        float reached = TimedValue(_FrozenParameter, 1e9);
        float crystals = Noise(OnSkin() * 18.0) * 0.6 + Noise(OnSkin() * 55.0) * 0.4;
        float ice = smoothstep(0.0, 0.15, reached - height + (crystals - 0.5) * 0.3);
        vec3 frost = mix(vec3(Grey(color)), _FrezzeColor.rgb, 0.65) * (0.75 + 0.5 * crystals);
        color = mix(color, frost + _FrozenRimColor.rgb * pow(rim, 2.5) * 0.8, ice * clamp(_Frezz, 0.0, 1.0));
    }
    if (_ElectricFlow > 0.0)
    {
        // Where two drifting clouds are equally thick, a thread of light runs.
        vec2 at = OnSkin() * 2.0 + uEye.w * _ElectricFlowFlowSpeed.xy;
        vec2 otherAt = OnSkin() * 3.0 - uEye.w * _ElectricFlowFlowSpeed1.xy;
        float first = HAS_ElectricFlowFlowTex1 > 0.0 ? texture(_ElectricFlowFlowTex1, at).r : Noise(at * 4.5);
        float second =
            HAS_ElectricFlowFlowTex2 > 0.0 ? texture(_ElectricFlowFlowTex2, otherAt).r : Noise(otherAt * 4.5);
        float thread = clamp(1.0 - abs(first - second) / max(_ElectricFlowWidth * 0.35, 1e-3), 0.0, 1.0);
        color += _ElectricFlowColor.rgb * pow(thread, max(_ElectricFlowPowStrength, 0.1) * 2.0) *
                 _ElectricFlowColorStrength * 0.5;
    }
    if (_Shining > 0.0)
        color += _ShiningRimColor.rgb * pow(rim, 2.0) * _ShiningStrength +
                 _ShiningUpColor.rgb * max(normal.y, 0.0) * _ShiningUpIntensity * 0.5;
    return color;
}
#endif

void main()
{
    vec4 color = BaseColor();
    vec3 normal = Normal(), toEye = normalize(uEye.xyz - vWorld);
    float rim = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);

#ifdef XRAY
    // What stands behind something else shows as a glow.
    if (uPass == 1)
    {
        oColor = vec4(mix(vec3(0.1, 0.35, 0.6), vec3(0.5, 0.9, 1.0), pow(rim, 1.5)), 0.25 + 0.55 * rim);
        return;
    }
#endif

    float gone = _DissolveThreshold;
#ifdef DISSOLVE
    // Only here: the times stay in a body's block after it has got its own material back.
    gone = max(gone, TimedValue(_DissolveParameter, 0.0));
#endif
    float grain = 1.0;
    if (gone > 0.0)
        grain = min(Noise(OnSkin() * 19.0) * 0.6 + Noise(OnSkin() * 53.0) * 0.4, 0.999);
    if (gone > 0.0 && grain < gone)
        discard;

    color.rgb = Dyed(color.rgb, _RepColor.rgb); // hair
#ifdef DYED
    color.rgb = Dyed(color.rgb);
#endif

    vec4 light = uLight;
    vec3 lightColor = uLightColor.rgb;
    if (_EnabledCustomLight > 0.0)
    {
        light = vec4(_LightDir.xyz, 1.0);
        lightColor = _LightColor.rgb;
    }
    else if (_LightCameraDir > 0.0)
        light.xyz = toEye + vec3(0.0, 0.4, 0.0);
    vec3 diffuse = uAmbient.rgb * (1.0 + 0.2 * normal.y);
    vec3 specular = vec3(0.0);
    if (light.w > 0.0)
    {
        // Skin and cloth let light round the edge of the shadow.
        vec3 towards = normalize(light.xyz);
        diffuse += lightColor * clamp(dot(normal, towards) * 0.8 + 0.2, 0.0, 1.0);
        if (KEYWORD_QUALITY_LOW <= 0.0 && vNormal != vec3(0.0))
            specular = lightColor * Power8(max(dot(normal, normalize(towards + toEye)), 0.0)) * 0.12;
    }
#ifdef FUR
    diffuse *= 1.0 + _UseFur * (pow(rim, 1.5) * 0.7 + (Hash(floor(OnSkin() * 300.0)) - 0.5) * 0.25);
#endif
    vec3 emissive = vec3(0.0);
#ifdef POINT_LIGHTS
    emissive = color.rgb * PointLighting(normal);
#endif
    color.rgb = color.rgb * diffuse + specular * color.a;

    if (gone > 0.0 && grain < gone + 0.04)
        color.rgb = _DissolveEdgeColor.rgb;
    if (uEye.w < _HitRimParameter.y)
        color.rgb += _RimColor.rgb * pow(rim, 2.0);
    color.rgb += _GlobalRimColor.rgb * _GlobalRimColor.a * pow(rim, 3.0);
    float edge = _FresnelWidth > 0.0 ? clamp((rim - 1.0 + _FresnelWidth) / _FresnelWidth, 0.0, 1.0) : rim;
    color.rgb += _FresnelColor.rgb * _FresnelOn * pow(edge, max(_FresnelPower, 0.1));
    if (_ColorRange > 0.0)
        color.rgb += _FlashColor.rgb * _ColorRange *
                     (0.5 + max(_MatCapPower - 1.0, 0.0) * 0.4 * smoothstep(0.15, 0.6, rim) * (0.6 + 0.4 * normal.y));
    color.rgb += _DiffuseScatteringColor.rgb *
                 pow(clamp(rim + _DiffuseScatteringOffset, 0.0, 1.0), max(_DiffuseScatteringExponent, 0.1));
#ifdef AFFECTED
    color.rgb = Affected(color.rgb, normal, rim);
    color.a *= CrossFaded();
    if (color.a <= 0.0)
        discard;
#endif
    color.a *= TimedValue(_FadeParameter, 1.0);

#if defined(GREY)
    color.rgb = vec3(Grey(color.rgb));
#elif defined(YIN_YANG)
    // Ink on paper.
    float ink = smoothstep(0.25, 0.55, Grey(color.rgb));
    color.rgb = mix(vec3(0.04, 0.04, 0.07), vec3(0.93, 0.92, 0.88), ink * smoothstep(0.95, 0.6, rim));
#elif defined(GHOST)
    color = vec4(vec3(0.3, 0.7, 1.0) * (0.3 + rim), color.a * (0.2 + 0.8 * rim));
#endif
    color.rgb = mix(vec3(Grey(color.rgb)), color.rgb, _Saturation);
    oColor = vec4(ApplyFog(color.rgb, emissive), color.a);
}
)glsl"
