R"glsl(
// Pictures and colours without light: sprites, lines, particles, the interface.
in vec3 vWorld;
in vec4 vColor;
in vec2 vUv;
in vec4 vUv1;
in vec2 vCanvas;

uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 uColor;
uniform float _UseUIAlphaClip;
uniform float uCutoff;
uniform vec4 uClipRect; // lower left and upper right corner

#ifdef SHADOW
uniform float _DissolveThreshold;
uniform vec4 _FadeParameter;
#endif

out vec4 oColor;

vec3 Greyed(vec3 color, float saturation)
{
    return mix(vec3(dot(color, vec3(0.299, 0.587, 0.114))), color, saturation);
}

#ifdef TEXT_MESH
in vec2 vTexel;
flat in vec4 vStyle;
flat in float vStyle3;
uniform vec4 _FaceColor;
uniform vec4 _OutlineColor;
uniform float _OutlineWidth;
uniform vec2 uTexelScale;

const float c_reach = 12.0; // texels from one end of the field to the other

float Part(float bits, float shift)
{
    return mod(floor(bits / shift), 64.0) / 63.0;
}
vec3 Rgb(float bits)
{
    return vec3(floor(bits / 65536.0), mod(floor(bits / 256.0), 256.0), mod(bits, 256.0)) / 255.0;
}
/// How much lies inside a shape that was grown by `grown` texels, with an edge of `soft` texels.
float Inside(vec2 texel, float grown, float soft, float texelsPerPixel)
{
    float distance = (texture(_MainTex, texel * uTexelScale).a - 0.5) * c_reach + grown;
    return clamp(distance / max(texelsPerPixel, soft) + 0.5, 0.0, 1.0);
}

vec4 Look()
{
    float texelsPerPixel = max(length(vec2(length(dFdx(vTexel)), length(dFdy(vTexel)))) * 0.7071, 1e-4);
    float p1 = vStyle.z, p2 = vStyle.w, p3 = vStyle3;
    float soft = Part(p1, 262144.0) * c_reach * 0.5;
    float dilate = (Part(p1, 4096.0) * 2.0 - 1.0) * 2.0;
    float width = Part(p1, 64.0) + Part(p1, 1.0);
    bool hasOutline = mod(floor(p3 / 8.0), 8.0) > 0.0, hasUnderlay = mod(p3, 8.0) > 0.0;

    vec4 face = vec4(vColor.rgb * _FaceColor.rgb, vColor.a * _FaceColor.a);
    face.a *= Inside(vTexel, dilate, soft, texelsPerPixel);
    vec4 result = face;
    if (hasOutline || _OutlineWidth > 0.0)
    {
        vec4 outline = hasOutline ? vec4(Rgb(vStyle.x), Part(p3, 4096.0) * vColor.a)
                                  : vec4(_OutlineColor.rgb, _OutlineColor.a * vColor.a);
        float grown = dilate + min(hasOutline ? width : _OutlineWidth, 1.0) * c_reach * 0.4;
        outline.a *= Inside(vTexel, grown, soft, texelsPerPixel);
        result.rgb = mix(outline.rgb, face.rgb, face.a);
        result.a = max(outline.a, face.a);
    }
    if (hasUnderlay)
    {
        vec2 offset = vec2(Part(p2, 4096.0), Part(p2, 64.0)) * 4.0 - 2.0;
        float grown = (Part(p2, 1.0) * 4.0 - 2.0) * 2.0;
        vec4 under = vec4(Rgb(vStyle.y), Part(p3, 64.0) * vColor.a);
        under.a *= Inside(vTexel - offset * 3.0, grown, Part(p3, 262144.0) * c_reach * 0.5, texelsPerPixel);
        float alpha = result.a + under.a * (1.0 - result.a);
        result.rgb = (result.rgb * result.a + under.rgb * under.a * (1.0 - result.a)) / max(alpha, 1e-4);
        result.a = alpha;
    }
    return result;
}

#elif defined(FRAMES)
uniform float _XCount;
uniform float _YCount;
uniform float _Speed;
uniform float _Luminance;
uniform float _STime;
uniform float _Saturation;

vec4 Look()
{
    vec2 cells = max(vec2(_XCount, _YCount), vec2(1.0));
    float frame = mod(floor((uEye.w - _STime) * _Speed), cells.x * cells.y);
    // From the upper left, row by row.
    vec2 cell = vec2(mod(frame, cells.x), cells.y - 1.0 - floor(frame / cells.x));
    vec4 color = texture(_MainTex, (vUv + cell) / cells) * vColor;
    return vec4(Greyed(color.rgb, _Saturation) * _Luminance, color.a);
}

#elif defined(EMOJI)
uniform float _CellAmount;
uniform float _Speed;
uniform float _MaxUVX;
uniform float KEYWORDEMOJI_ANIMATION;

vec4 Look()
{
    float frame = mod(floor(uEye.w * _Speed), max(_CellAmount, 1.0)) * KEYWORDEMOJI_ANIMATION;
    return texture(_MainTex, vUv + vec2(frame * _MaxUVX / max(_CellAmount, 1.0), 0.0)) * vColor;
}

#elif defined(MASKED)
uniform sampler2D _MaskTex;
uniform float _Saturation;
uniform float _RotateSpeed;

vec4 Look()
{
    vec2 at = vUv1.xy;
#ifdef ROTATED
    float angle = uEye.w * _RotateSpeed;
    vec2 middle = at - 0.5;
    at = mat2(cos(angle), sin(angle), -sin(angle), cos(angle)) * middle + 0.5;
#endif
    vec4 color = texture(_MainTex, vUv) * vColor;
    return vec4(Greyed(color.rgb, _Saturation), color.a * texture(_MaskTex, at).a);
}

#elif defined(DISSOLVE)
uniform sampler2D _DissolveTex;
uniform vec4 _DissolvEdgeColor;
uniform vec4 _EdgeColor;
uniform float _DissolveFactor1;
uniform float _DissolveFactor2;
uniform float _DissolvePower;

vec4 Look()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    float left = texture(_DissolveTex, vUv1.xy).r - _DissolvePower;
    if (left <= 0.0 && _DissolvePower > 0.0)
        discard;
    float edge = 0.05 + _DissolveFactor1 * 0.1;
    if (_DissolvePower > 0.0 && left < edge)
        color.rgb = mix(_DissolvEdgeColor.rgb, _EdgeColor.rgb, left / edge);
    return color;
}

#elif defined(GUIDE)
uniform float _MaskType;
uniform float _ScreenWidth;
uniform vec4 _Origin;
uniform vec2 uTargetSize;

vec4 Look()
{
    // The hole: a circle of radius z, or a rectangle with half the sides z and w.
    vec2 at = abs(gl_FragCoord.xy / uTargetSize.x * max(_ScreenWidth, 1.0) - _Origin.xy);
    bool open = _MaskType > 0.5 ? all(lessThan(at, _Origin.zw)) : length(at) < _Origin.z;
    vec4 color = texture(_MainTex, vUv) * vColor;
    return open ? vec4(0.0) : color;
}

#elif defined(BLURRED)
uniform float _Radius;

vec4 Look()
{
    vec2 texel = _Radius / vec2(textureSize(_MainTex, 0));
    vec4 sum = vec4(0.0);
    for (int y = -2; y <= 2; ++y)
        for (int x = -2; x <= 2; ++x)
            sum += texture(_MainTex, vUv + vec2(x, y) * texel * 0.5);
    return sum / 25.0 * vColor;
}

#elif defined(ADDITIVE)
uniform float _Range;
uniform float _ShowRange;

vec4 Look()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    return vec4(color.rgb * (1.0 + _ShowRange), color.a * step(vUv.x, max(_Range, 1e-3)));
}

#elif defined(FADED)
uniform vec4 _FadeParam; // start and end time, 1 to fade in, 1 to fade everything at once

vec4 Look()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    float t = clamp((uEye.w - _FadeParam.x) / max(_FadeParam.y - _FadeParam.x, 1e-4), 0.0, 1.0);
    t = _FadeParam.z > 0.5 ? t : 1.0 - t;
    color.a *= _FadeParam.w > 0.5 ? t : clamp(t * 2.0 - vUv1.x, 0.0, 1.0);
    return color;
}

#elif defined(TWEEN)
uniform float _SpeedFade;

vec4 Look()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    color.a *= _SpeedFade > 0.0 ? 0.5 + 0.5 * cos(uEye.w * _SpeedFade) : 1.0;
    return color;
}

#elif defined(SHINE)
vec4 Look()
{
    // A band of light runs over it every few seconds.
    vec4 color = texture(_MainTex, vUv) * vColor;
    float along = vUv.x * 0.8 + vUv.y * 0.35, band = fract(uEye.w / 2.5) * 2.2 - 0.4;
    color.rgb += smoothstep(0.16, 0.0, abs(along - band)) * 0.55;
    return color;
}

#elif defined(SOFT)
vec4 Look()
{
    // A picture drawn over nothing holds its colours already multiplied by how much of them there is.
    vec4 color = texture(_MainTex, vUv);
    return vec4(color.rgb / max(color.a, 1e-3), color.a) * vColor;
}

#elif defined(PARTICLE)
uniform vec4 _TintColor;
uniform float _ClipAngel; // of a sector around the picture's upper end, in degrees; 0 shows all

vec4 Look()
{
    vec2 fromMiddle = vUv - 0.5;
    if (_ClipAngel > 0.0 && degrees(abs(atan(fromMiddle.x, fromMiddle.y))) > _ClipAngel * 0.5)
        discard;
    vec4 color = texture(_MainTex, vUv) * vColor * _TintColor;
#ifdef GREY
    color.rgb = Greyed(color.rgb, 0.0);
#endif
    return color;
}

#elif defined(GREYED)
uniform float _Saturation;

vec4 Look()
{
    vec4 color = texture(_MainTex, vUv) * vColor;
    return vec4(Greyed(color.rgb, _Saturation), color.a);
}

#elif defined(OUTLINE)
uniform float _AlphaThreshold;

vec4 Look()
{
    // The shape of what is outlined, and none of its colours.
    if (texture(_MainTex, vUv).a < _AlphaThreshold)
        discard;
    return vec4(1.0);
}

#elif defined(PLAIN_COLOR)
vec4 Look()
{
    return vColor;
}

#else
vec4 Look()
{
    return texture(_MainTex, vUv) * vColor;
}
#endif

void main()
{
    if (any(lessThan(vCanvas, uClipRect.xy)) || any(greaterThan(vCanvas, uClipRect.zw)))
        discard;
    vec4 color = Look() * uColor;
#ifndef PARTICLE
    color *= _Color;
#endif
    // For ways of blending in which what is clear would show too.
    if (_UseUIAlphaClip > 0.0 && color.a < 0.001)
        discard;
#ifdef STENCIL
    if (color.a < 0.01)
        discard;
#endif
#ifdef MASK_SHAPE
    if (color.a < uCutoff)
        discard;
#endif
#ifdef SHADOW
    // A body that dissolves or fades takes its shadow with it.
    color = vec4(0.0, 0.0, 0.0, (1.0 - smoothstep(0.3, 0.7, _DissolveThreshold)) * TimedValue(_FadeParameter, 1.0));
#endif
    oColor = color;
}
)glsl"
