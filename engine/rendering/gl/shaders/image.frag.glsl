R"glsl(
in vec2 vUv;
uniform sampler2D _MainTex;
uniform int uPass;
out vec4 oColor;

vec3 Luminance(vec3 color)
{
    return vec3(dot(color, vec3(0.299, 0.587, 0.114)));
}

/// Seven samples along a line, the middle ones weighing most.
vec4 Along(vec2 way)
{
    const float c_weights[4] = float[](0.324, 0.232, 0.0855, 0.0205);
    vec4 sum = texture(_MainTex, vUv) * c_weights[0];
    for (int i = 1; i < 4; ++i)
        sum += (texture(_MainTex, vUv + way * float(i)) + texture(_MainTex, vUv - way * float(i))) * c_weights[i];
    return sum;
}

vec4 SmallerPicture()
{
    vec2 texel = 0.5 / vec2(textureSize(_MainTex, 0));
    return (texture(_MainTex, vUv + texel) + texture(_MainTex, vUv - texel) +
            texture(_MainTex, vUv + vec2(texel.x, -texel.y)) +
            texture(_MainTex, vUv + vec2(-texel.x, texel.y))) * 0.25;
}

#if defined(OPAQUE)
vec4 Image()
{
    return vec4(1.0);
}
#elif defined(FAST_BLUR)
uniform vec4 _Parameter;
vec4 Image()
{
    vec2 texel = _Parameter.x / vec2(textureSize(_MainTex, 0));
    return uPass == 0 ? SmallerPicture() : Along(uPass == 1 ? vec2(0.0, texel.y) : vec2(texel.x, 0.0));
}
#elif defined(SIMPLE_BLUR)
uniform float _BlurRadius;
vec4 Image()
{
    vec2 texel = _BlurRadius / vec2(textureSize(_MainTex, 0));
    return (Along(vec2(texel.x, 0.0)) + Along(vec2(0.0, texel.y))) * 0.5;
}
#elif defined(BLOOM)
uniform vec4 _Parameter;
uniform float _Threshhold;
uniform float _Intensity;
uniform sampler2D _Bloom;
vec4 Image()
{
    if (uPass == 0)
        return max(SmallerPicture() - _Threshhold, vec4(0.0));
    if (uPass == 1)
        return Along(_Parameter.xy / vec2(textureSize(_MainTex, 0)));
    vec4 color = texture(_MainTex, vUv);
    return vec4(color.rgb + texture(_Bloom, vUv).rgb * _Intensity, color.a);
}
#elif defined(BRIGHT)
uniform vec4 _Threshhold;
vec4 Image()
{
    return max(texture(_MainTex, vUv) - _Threshhold, vec4(0.0));
}
#elif defined(BLUR_FLARES)
uniform vec4 _Offsets;
uniform vec4 _Threshhold;
uniform vec4 _TintColor;
uniform float _Saturation;
uniform float _StretchWidth;
vec4 Image()
{
    if (uPass == 4 || uPass == 0)
        return Along(_Offsets.xy);
    if (uPass == 1)
        return max(Along(_Offsets.xy * _StretchWidth), texture(_MainTex, vUv));
    if (uPass == 2)
        return max(texture(_MainTex, vUv) - _Threshhold.x, vec4(0.0)) * _Threshhold.y;
    vec4 color = texture(_MainTex, vUv);
    return vec4(mix(Luminance(color.rgb), color.rgb, _Saturation) * _TintColor.rgb, color.a);
}
#elif defined(BLEND)
// Passes 0 and 1 put a picture over another one, 2 makes smaller, 3 and 7 darken the edges; all others add what
// their blending says.
uniform float _Intensity;
uniform sampler2D _ColorBuffer;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    if (uPass == 2)
        return SmallerPicture();
    if (uPass == 3)
        return color * texture(_ColorBuffer, vUv);
    if (uPass == 7)
        return texture(_ColorBuffer, vUv);
    if (uPass == 9)
        return color * _Intensity;
    vec4 below = texture(_ColorBuffer, vUv);
    if (uPass == 0)
        return vec4(1.0 - (1.0 - clamp(color.rgb * _Intensity, 0.0, 1.0)) * (1.0 - below.rgb), below.a);
    if (uPass == 1)
        return vec4(below.rgb + color.rgb * _Intensity, below.a);
    return color;
}
#elif defined(FLARES)
uniform vec4 colorA;
uniform vec4 colorB;
uniform vec4 colorC;
uniform vec4 colorD;
// The bright parts again, smaller and mostly upside down. Fades out before the image's edges, which would be seen.
vec4 Ghost(float scale)
{
    vec2 place = (vUv - 0.5) * scale;
    return texture(_MainTex, 0.5 + place) * (1.0 - smoothstep(0.2, 0.5, length(place)));
}
vec4 Image()
{
    return Ghost(-0.85) * colorA + Ghost(-1.45) * colorB + Ghost(-2.55) * colorC + Ghost(1.8) * colorD;
}
#elif defined(RADIAL)
uniform float _BlurFactor;
uniform vec4 _BlurCenter;
uniform sampler2D _BlurTex;
uniform float _LerpFactor;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    vec2 way = vUv - _BlurCenter.xy;
    if (uPass == 1)
        return mix(color, texture(_BlurTex, vUv), clamp(_LerpFactor * length(way), 0.0, 1.0));
    for (int i = 1; i < 6; ++i)
        color += texture(_MainTex, vUv - way * _BlurFactor * float(i));
    return color / 6.0;
}
#elif defined(DISTORT)
uniform sampler2D _NoiseTex;
uniform float HAS_NoiseTex;
uniform float _DistortTimeFactor;
uniform float _DistortStrength;
vec4 Image()
{
    // As through hot air.
    float time = uEye.w * _DistortTimeFactor;
    vec2 noise = texture(_NoiseTex, vUv - time).xy - 0.5;
    if (HAS_NoiseTex <= 0.0)
        noise = vec2(sin(vUv.y * 37.0 - time * 60.0) + sin(vUv.y * 71.0 + vUv.x * 19.0 - time * 93.0),
                     cos(vUv.x * 31.0 + vUv.y * 23.0 - time * 71.0)) * 0.25;
    return texture(_MainTex, vUv + noise * _DistortStrength);
}
#elif defined(DEPTH_OF_FIELD)
uniform vec4 _Focus; // distance, aperture, focal length in millimetres, how much stronger than a real lens
uniform sampler2D uDepth;
uniform vec4 uDepthToDistance;

float DistanceAt(vec2 at)
{
    float depth = texture(uDepth, at).r * 2.0 - 1.0;
    return (uDepthToDistance.y - depth * uDepthToDistance.w) / (depth * uDepthToDistance.z - uDepthToDistance.x);
}

/// The radius of the disc that a point becomes, as a share of the picture's height.
float BlurOf(float away)
{
    float focal = _Focus.z / 1000.0, inFocus = max(_Focus.x, focal * 2.0);
    float disc = abs(away - inFocus) / max(away, 0.01) * focal * focal / (max(_Focus.y, 0.1) * (inFocus - focal));
    return min(disc / 0.024 * 0.5 * _Focus.w, 0.02);
}

vec4 Image()
{
    vec2 size = vec2(textureSize(_MainTex, 0));
    vec4 sharp = texture(_MainTex, vUv);
    float here = DistanceAt(vUv), own = BlurOf(here), total = 1.0;
    vec3 sum = sharp.rgb;
    for (int i = 1; i < 32; ++i)
    {
        // A spiral that covers the largest disc evenly. What is sharp and nearer keeps its colour to itself.
        float radius = 0.02 * sqrt(float(i) / 31.0), angle = float(i) * 2.39996;
        vec2 at = vUv + vec2(cos(angle) * size.y / size.x, sin(angle)) * radius;
        float away = DistanceAt(at), blur = BlurOf(away);
        float reaches = smoothstep(radius - 0.002, radius, away > here ? min(blur, own) : blur);
        sum += texture(_MainTex, at).rgb * reaches;
        total += reaches;
    }
    return vec4(sum / total, sharp.a);
}
#elif defined(GLARE_CUTOFF)
uniform float _LumCutoff;
uniform float _Lum;
uniform float _Intensity;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    float light = dot(color.rgb, vec3(0.299, 0.587, 0.114)) * _Lum;
    return vec4(color.rgb * _Intensity * step(_LumCutoff, light), color.a);
}
#elif defined(GLARE_BLUR)
// Eight points on each side of a line, the near ones weighing most.
uniform vec4 _Off1;
uniform vec4 _Off2;
uniform vec4 _Off3;
uniform vec4 _Off4;
uniform vec4 _BlurOffset; // the length of a step to either side
uniform vec4 _Weight1;
uniform vec4 _Weight2;
vec4 Both(vec2 way)
{
    return texture(_MainTex, vUv + way * _BlurOffset.x) + texture(_MainTex, vUv + way * _BlurOffset.y);
}
vec4 Image()
{
    return (Both(_Off1.xy) * _Weight1.x + Both(_Off1.zw) * _Weight1.y + Both(_Off2.xy) * _Weight1.z +
            Both(_Off2.zw) * _Weight1.w + Both(_Off3.xy) * _Weight2.x + Both(_Off3.zw) * _Weight2.y +
            Both(_Off4.xy) * _Weight2.z + Both(_Off4.zw) * _Weight2.w) * 0.5;
}
#elif defined(GLARE_BLEND)
uniform sampler2D _BlurTexH;
uniform sampler2D _BlurTexV;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    return vec4(color.rgb + texture(_BlurTexH, vUv).rgb + texture(_BlurTexV, vUv).rgb, color.a);
}
#elif defined(GREY_BLEND)
uniform float _Blend;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    return vec4(mix(color.rgb, Luminance(color.rgb), clamp(_Blend, 0.0, 1.0)), color.a);
}
#elif defined(LUMINOSITY)
uniform float _LuminosityAmount;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    return vec4(mix(color.rgb, Luminance(color.rgb), clamp(_LuminosityAmount, 0.0, 1.0)), color.a);
}
#elif defined(SATURATION)
uniform float _Saturation;
uniform sampler2D _RampTex; // gives each channel another value
uniform float HAS_RampTex;
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
    if (HAS_RampTex > 0.0)
    {
        // From the middle of the first texel to that of the last.
        float texels = float(textureSize(_RampTex, 0).x);
        vec3 at = (clamp(color.rgb, 0.0, 1.0) * (texels - 1.0) + 0.5) / texels;
        color.rgb = vec3(texture(_RampTex, vec2(at.r, 0.5)).r, texture(_RampTex, vec2(at.g, 0.5)).g,
                         texture(_RampTex, vec2(at.b, 0.5)).b);
    }
    return vec4(mix(Luminance(color.rgb), color.rgb, _Saturation), color.a);
}
#else
vec4 Image()
{
    return texture(_MainTex, vUv);
}
#endif

void main()
{
    oColor = Image();
}
)glsl"
