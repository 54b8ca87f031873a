R"glsl(
// Waves that mirror what stands around them, or the sky alone.
uniform vec4 _TintColor;
uniform sampler2D _ReflectionTex; // the surroundings upside down, as the camera sees them
uniform float HAS_ReflectionTex;
uniform vec2 uTargetSize;

vec2 Waves(vec2 at, float time)
{
    vec2 step = vec2(0.05, 0.0);
    float here = Clouds(at + time);
    return vec2(Clouds(at + time + step.xy) - here, Clouds(at + time + step.yx) - here) / step.x;
}

void main()
{
    vec4 color = Painted() * _TintColor;
    vec2 at = vWorld.xz;
    vec2 slope = Waves(at * 0.9, uEye.w * 0.35) * 0.5 + Waves(at.yx * 2.3, -uEye.w * 0.6) * 0.3;
    vec3 toEye = normalize(uEye.xyz - vWorld);
    vec3 normal = normalize(vec3(-slope.x * 0.12, 1.0, -slope.y * 0.12));
    float glancing = 0.06 + 0.94 * pow(1.0 - clamp(dot(normal, toEye), 0.0, 1.0), 4.0);

    vec3 mirrored = mix(uAmbient.rgb * 1.5, uFogColor.rgb, 0.6);
    if (HAS_ReflectionTex > 0.0)
        mirrored = texture(_ReflectionTex, gl_FragCoord.xy / uTargetSize + slope * 0.012).rgb;
    vec3 shine = uAmbient.rgb + uLightColor.rgb * uLight.w * 0.5;
    float glint = pow(max(dot(reflect(-toEye, normal), normalize(uLight.xyz + vec3(0, 1e-4, 0))), 0.0), 180.0);
    vec3 surface = mix(color.rgb * shine, mirrored, clamp(glancing, 0.0, 0.9)) + uLightColor.rgb * uLight.w * glint;
    oColor = vec4(InAir(surface), clamp(color.a + glancing * 0.5 + glint, 0.0, 1.0));
}
)glsl"
