R"glsl(
in vec2 vUv;
uniform sampler2D _MainTex;
uniform vec4 _Tint;
uniform vec4 _TintColor;
uniform float _Exposure;
uniform float _Stars; // how bright they are; the painted sun is the moon then
uniform mat4 uClipToWorld;
out vec4 oColor;

void main()
{
    // The way from the eye through this pixel, looked up in a picture of all directions.
    vec4 far = uClipToWorld * vec4(vUv * 2.0 - 1.0, 1.0, 1.0);
    vec3 way = normalize(far.xyz / far.w - uEye.xyz);
    vec2 at = vec2(atan(way.x, way.z) / 6.2831853 + 0.5, asin(clamp(way.y, -1.0, 1.0)) / 3.1415927 + 0.5);
    // At the seam behind the eye the coordinate jumps, which must not select a smaller picture.
    vec3 painted = textureLod(_MainTex, at, 0.0).rgb;
    vec3 color = painted * _Tint.rgb * _TintColor.rgb * 2.0 * _Exposure;
    if (_Stars > 0.0)
    {
        vec2 cells = at * vec2(260.0, 130.0), cell = floor(cells);
        float chance = fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
        vec2 place = 0.3 + 0.4 * fract(chance * vec2(57.3, 131.7)), off = (fract(cells) - place) * vec2(cos(asin(way.y)), 1.0);
        float star = step(0.8, chance) * smoothstep(0.13, 0.02, length(off)) * fract(chance * 17.0);
        color += vec3(0.85, 0.9, 1.0) * star * _Stars * smoothstep(0.02, 0.3, way.y);
        color += vec3(0.85, 0.9, 1.0) * _Stars * smoothstep(0.955, 0.99, min(painted.r, painted.g));
    }
    oColor = vec4(color, 1.0);
}
)glsl"
