R"glsl(
in vec2 vUv;
uniform sampler2D _MainTex;
uniform vec4 _Tint;
uniform vec4 _TintColor;
uniform float _Exposure;
uniform mat4 uClipToWorld;
out vec4 oColor;

void main()
{
    // The way from the eye through this pixel, looked up in a picture of all directions.
    vec4 far = uClipToWorld * vec4(vUv * 2.0 - 1.0, 1.0, 1.0);
    vec3 way = normalize(far.xyz / far.w - uEye.xyz);
    vec2 at = vec2(atan(way.x, way.z) / 6.2831853 + 0.5, asin(clamp(way.y, -1.0, 1.0)) / 3.1415927 + 0.5);
    // At the seam behind the eye the coordinate jumps, which must not select a smaller picture.
    oColor = vec4(textureLod(_MainTex, at, 0.0).rgb * _Tint.rgb * _TintColor.rgb * 2.0 * _Exposure, 1.0);
}
)glsl"
