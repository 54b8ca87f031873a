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

#if defined(FAST_BLUR)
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
vec4 Image()
{
    vec2 way = vUv - 0.5;
    return texture(_MainTex, 0.5 - way * 0.85) * colorA + texture(_MainTex, 0.5 - way * 1.45) * colorB +
           texture(_MainTex, 0.5 - way * 2.55) * colorC + texture(_MainTex, 0.5 + way * 1.8) * colorD;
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
uniform float _DistortTimeFactor;
uniform float _DistortStrength;
vec4 Image()
{
    vec2 noise = texture(_NoiseTex, vUv - uEye.w * _DistortTimeFactor).xy - 0.5;
    return texture(_MainTex, vUv + noise * _DistortStrength);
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
vec4 Image()
{
    vec4 color = texture(_MainTex, vUv);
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
