R"glsl(
// Darkens what lies under a shadow picture.
in vec4 vPicture;
uniform sampler2D _ShadowTex;
uniform float _Strength;
out vec4 oColor;

void main()
{
    vec3 at = vPicture.xyz / vPicture.w * 0.5 + 0.5;
    if (vPicture.w <= 0.0 || any(lessThan(at, vec3(0.0))) || any(greaterThan(at, vec3(1.0))))
        discard;
    oColor = vec4(vec3(1.0 - texture(_ShadowTex, at.xy).a * clamp(_Strength, 0.0, 1.0)), 1.0);
}
)glsl"
