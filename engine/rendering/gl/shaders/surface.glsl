R"glsl(
// What everything solid has in common: its texture, light and fog.
in vec3 vWorld;
in vec3 vNormal;
in vec4 vColor;
in vec2 vUv;
in vec4 vUv1;

uniform sampler2D _MainTex;
uniform float _Cutoff;
uniform float _AlphaTexOn;
uniform float KEYWORD_ALPHATEST_ON;
uniform vec4 _XEnvColor;
uniform float _DisabledXEnvColor;
uniform vec4 uLight; // towards the light; w: whether there is one
uniform vec4 uLightColor;

out vec4 oColor;

float Grey(vec3 color)
{
    return dot(color, vec3(0.299, 0.587, 0.114));
}

/// To the eighth, for which some devices take much longer by themselves.
float Power8(float value)
{
    value *= value;
    value *= value;
    return value * value;
}

float Hash(vec2 at)
{
    return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.5453);
}

/// Soft spots, from 0 to 1.
float Noise(vec2 at)
{
    vec2 cell = floor(at), inside = fract(at);
    inside *= inside * (3.0 - 2.0 * inside);
    return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), inside.x),
               mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), inside.x), inside.y);
}

vec4 BaseColor()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    if ((KEYWORD_ALPHATEST_ON > 0.0 || _AlphaTexOn > 0.0) && color.a < _Cutoff)
        discard;
    return color;
}

/// Towards the eye on both sides, so that a cloak has light on its inside too. Meshes without normals have the light of
/// the ground, and so do sheets whose two sides share their corners: their normals cancel each other out.
vec3 Normal()
{
    if (vNormal == vec3(0.0))
        return vec3(0.0, 1.0, 0.0);
    return normalize(gl_FrontFacing ? vNormal : -vNormal);
}

#ifdef POINT_LIGHTS
/// Reaches round the edge a little, as a flame does.
vec3 PointLighting(vec3 normal)
{
    vec3 sum = vec3(0.0);
    for (int i = 0; i < int(uWeather.z); ++i)
    {
        vec4 place = uPointLights[i * 3], beam = uPointLights[i * 3 + 2];
        vec3 way = place.xyz - vWorld;
        float squared = dot(way, way), near = clamp(1.0 - squared * place.w, 0.0, 1.0);
        if (near <= 0.0)
            continue;
        way *= inversesqrt(max(squared, 1e-4));
        float inBeam = smoothstep(beam.w, mix(beam.w, 1.0, 0.25), -dot(way, beam.xyz));
        sum += uPointLights[i * 3 + 1].rgb * near * near * inBeam * clamp(dot(normal, way) * 0.7 + 0.3, 0.0, 1.0);
    }
    return sum;
}
#endif

/// What the air between the eye and the surface does to a colour. What shines by itself, or in the light of lamps,
/// does not take part in the tint of the day.
vec3 ApplyFog(vec3 color, vec3 emissive)
{
    // The tint counts once someone has set it.
    if (_DisabledXEnvColor <= 0.0 && _XEnvColor.a > 0.0)
        color *= _XEnvColor.rgb;
    color += emissive;
    float away = distance(uEye.xyz, vWorld);
    if (uHeightFogColor.a > 0.0)
    {
        // It lies on the ground, so what is near shines through even where it is thickest.
        float low = clamp((uHeightFogRange.x - vWorld.y) * uHeightFogRange.y, 0.0, 1.0);
        color = mix(color, uHeightFogColor.rgb, low * uHeightFogColor.a * (away / (away + 14.0)));
    }
    float fog = clamp((away - uFogRange.x) * uFogRange.y, 0.0, 1.0) * uFogRange.z;
    return mix(color, uFogColor.rgb, fog * (1.0 + uFogRange.w) / (1.0 + uFogRange.w * fog));
}

vec3 ApplyFog(vec3 color)
{
    return ApplyFog(color, vec3(0.0));
}
)glsl"
