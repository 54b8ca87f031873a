R"glsl(
in vec3 vWorld;
in vec3 vNormal;
in vec4 vColor;
in vec2 vUv;
in vec4 vUv1;

uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _Cutoff;
uniform float _AlphaTexOn;
uniform float KEYWORD_ALPHATEST_ON;
uniform vec4 _XEnvColor;
uniform float _DisabledXEnvColor;
uniform vec4 uLight; // towards the light; w: whether there is one
uniform vec4 uLightColor;
uniform sampler2D uLightmap;
uniform vec4 uLightmapScaleOffset;
uniform float uHasLightmap;
uniform float uHasNormals;

out vec4 oColor;

/// From 0 at the start time in x to 1 at the end time in y; 1 when no times are set.
float Progress(vec4 timed)
{
    return timed.y > 0.0 ? clamp((uEye.w - timed.x) / max(timed.y - timed.x, 1e-4), 0.0, 1.0) : 1.0;
}

/// How far something timed has got: start and end time, target and start value.
float TimedValue(vec4 timed, float otherwise)
{
    return timed.y > 0.0 ? mix(timed.w, timed.z, Progress(timed)) : otherwise;
}

#ifdef CHARACTER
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
uniform vec4 _FlashColor;
uniform float _ColorRange;
uniform vec4 _DiffuseScatteringColor;
uniform float _DiffuseScatteringExponent;
uniform float _EnabledCustomLight;
uniform vec4 _LightDir; // towards the light
uniform vec4 _LightColor;
uniform vec4 _RepColor;
uniform float _Frozen;
uniform vec4 _FrezzeColor;
uniform float _Frezz;
uniform vec4 _GlobalRimColor;

float Noise(vec2 at)
{
    return fract(sin(dot(floor(at), vec2(12.9898, 78.233))) * 43758.5453);
}

vec4 Character(vec4 color, vec3 normal)
{
    vec3 toEye = normalize(uEye.xyz - vWorld);
    float rim = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);

    float gone = _DissolveThreshold;
#ifdef DISSOLVE
    // Only here: the times stay in a body's block after it has got its own material back.
    gone = max(gone, TimedValue(_DissolveParameter, 0.0));
#endif
    float noise = Noise(vUv * 64.0);
    if (gone > 0.0 && noise < gone)
        discard;
    if (gone > 0.0 && noise < gone + 0.08)
        color.rgb = _DissolveEdgeColor.rgb;

    if (uEye.w < _HitRimParameter.y)
        color.rgb += _RimColor.rgb * pow(rim, 2.0);
    color.rgb += _GlobalRimColor.rgb * _GlobalRimColor.a * pow(rim, 3.0);
    color.rgb += _FresnelColor.rgb * _FresnelOn * pow(rim, max(_FresnelPower, 0.1));
    color.rgb += _FlashColor.rgb * _ColorRange * 0.5;
    color.rgb += _DiffuseScatteringColor.rgb * pow(rim, max(_DiffuseScatteringExponent, 0.1));
    color.rgb = mix(color.rgb, _FrezzeColor.rgb, _Frozen * _Frezz * 0.7);
    color.a *= TimedValue(_FadeParameter, 1.0);
#ifdef GREY
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
#endif
#ifdef GHOST
    color = vec4(vec3(0.3, 0.7, 1.0) * (0.3 + rim), color.a * (0.2 + 0.8 * rim));
#endif
    return vec4(mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _Saturation), color.a);
}
#else
uniform vec4 _DitherFadeAnimaParams;
uniform vec4 _DitherGlobalCircleFadeAnimaCenter; // w: the radius
uniform vec4 _DitherGlobalCircleFadeAnimaParams; // start and end time; the soft edge's share of the radius

/// How much is there of a world that appears in a growing circle.
float InCircle()
{
    vec4 circle = _DitherGlobalCircleFadeAnimaCenter;
    float away = min(distance(vWorld.xz, circle.xz) / max(circle.w, 1e-4), 1.0);
    float edge = max(_DitherGlobalCircleFadeAnimaParams.z, 1e-3);
    return (Progress(_DitherGlobalCircleFadeAnimaParams) * (1.0 + edge) - away) / edge;
}
#endif

void main()
{
    vec4 color = texture(_MainTex, vUv) * _Color * vColor;
    if ((KEYWORD_ALPHATEST_ON > 0.0 || _AlphaTexOn > 0.0) && color.a < _Cutoff)
        discard;

    vec3 normal = uHasNormals > 0.0 ? normalize(vNormal) : vec3(0.0, 1.0, 0.0);
    vec4 light = uLight;
    vec3 lightColor = uLightColor.rgb;
#ifdef CHARACTER
    color.rgb *= _RepColor.rgb;
    if (_EnabledCustomLight > 0.0)
    {
        light = vec4(_LightDir.xyz, 1.0);
        lightColor = _LightColor.rgb;
    }
#endif
    vec3 shine = uAmbient.rgb;
    if (uHasLightmap > 0.0)
        shine = texture(uLightmap, vUv1.xy * uLightmapScaleOffset.xy + uLightmapScaleOffset.zw).rgb * 2.0;
    else if (light.w > 0.0)
        shine += lightColor * max(dot(normal, normalize(light.xyz)), 0.0);
    color.rgb *= shine;

#ifdef CHARACTER
    color = Character(color, normal);
#else
    // A piece that has just been loaded appears pixel by pixel.
    float shown = min(Progress(_DitherFadeAnimaParams), InCircle());
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    if (shown < 1.0 && float((cell.x * 7 + cell.y * 11) % 16) >= shown * 16.0)
        discard;
#endif
    // The tint counts once someone has set it.
    if (_DisabledXEnvColor <= 0.0 && _XEnvColor.a > 0.0)
        color.rgb *= _XEnvColor.rgb;

    float fog = clamp((distance(uEye.xyz, vWorld) - uFogRange.x) * uFogRange.y, 0.0, 1.0) * uFogRange.z;
    color.rgb = mix(color.rgb, uFogColor.rgb, fog);
    oColor = color;
}
)glsl"
