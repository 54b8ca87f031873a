R"glsl(
// Waves that mirror what stands around them, or the sky alone.
uniform vec4 _TintColor;
uniform vec4 _Color;
uniform float _FogOn;
#ifdef PLANAR_REFLECTION
uniform sampler2D _ReflectionTex; // the surroundings upside down, as the camera sees them
uniform sampler2D _RefractionTex; // the bed; its alpha tells where there is any
uniform float HAS_RefractionTex;
uniform float _ReflectionShare; // of either picture; the rest is as without it
uniform float _RefractionShare;
uniform vec2 uTargetSize;
#endif

/// The slope of five waves that cross each other.
vec2 Slope(vec2 at, float time)
{
    const vec4 c_waves[5] = vec4[](vec4(0.9, 0.4, 1.3, 0.30), vec4(-0.5, 0.9, 1.9, 0.26), vec4(0.2, -1.0, 3.1, 0.2),
                                   vec4(1.0, 0.1, 5.3, 0.14), vec4(-0.7, -0.7, 7.9, 0.1));
    vec2 slope = vec2(0.0);
    for (int i = 0; i < 5; ++i)
        slope += c_waves[i].xy * cos(dot(at, c_waves[i].xy) * c_waves[i].z + time * (1.0 + float(i) * 0.3)) *
                 c_waves[i].w;
    return slope;
}

void main()
{
    vec4 color = BaseColor() * _TintColor;
    // Far away the waves run together.
    vec3 toEye = uEye.xyz - vWorld;
    float away = length(toEye);
    toEye /= away;
    vec2 slope = Slope(vWorld.xz + sin(vWorld.zx * 0.37) * 1.7, uEye.w) * (25.0 / (25.0 + away));
    vec3 normal = normalize(vec3(-slope.x * 0.15, 1.0, -slope.y * 0.15));
    float upright = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    float fresnel = 0.06 + 0.94 * upright * upright * upright * upright;

    vec3 way = reflect(-toEye, normal);
    vec3 sky = mix(uFogColor.rgb, uAmbient.rgb * 1.3, smoothstep(0.0, 0.7, way.y));
    vec3 diffuse = uAmbient.rgb + uLightColor.rgb * uLight.w * 0.5;
    float specular = max(dot(way, normalize(uLight.xyz + vec3(0, 1e-4, 0))), 0.0);
    specular = Power8(Power8(specular)) * 0.6;
    diffuse *= 1.0 + 0.12 * (slope.x + slope.y); // the side towards the light
    vec3 water = color.rgb * diffuse;
    // The mesh says where it is shallow: there it ends softly.
    float deep = clamp(vColor.a / max(_Color.a, 1e-3), 0.0, 1.0);
    float cover = clamp(color.a + fresnel * 0.5 + specular, 0.0, 1.0) * deep;
    vec3 pictured = vec3(0.0); // it has the tint of the day already
#ifdef PLANAR_REFLECTION
    if (HAS_RefractionTex > 0.0)
    {
        // The waves bend what lies under them.
        vec4 bed = texture(_RefractionTex, gl_FragCoord.xy / uTargetSize + slope * 0.008);
        float seen = bed.a * (1.0 - color.a) * _RefractionShare;
        water *= 1.0 - seen;
        pictured = bed.rgb * seen;
        cover = mix(cover, max(cover, bed.a * deep), _RefractionShare);
    }
#endif
    float share = clamp(fresnel, 0.0, 0.9) * deep;
    vec3 surface = water * (1.0 - share) + uLightColor.rgb * uLight.w * specular * deep;
    pictured *= 1.0 - share;
#ifdef PLANAR_REFLECTION
    vec3 mirrored = texture(_ReflectionTex, gl_FragCoord.xy / uTargetSize + slope * 0.012).rgb;
    pictured += mirrored * share * _ReflectionShare;
    float plain = 1.0 - _ReflectionShare;
#else
    const float plain = 1.0;
#endif
    surface += sky * share * plain;
    if (uWeather.z * plain > 0.0)
    {
        // In the dark the waves glitter, most of all around lamps and below the moon.
        vec2 fine = Slope(vWorld.xz * 3.4, uEye.w * 1.5);
        float glitter = smoothstep(0.45, 0.9, fine.x + fine.y) * deep * 25.0 / (25.0 + away) * plain;
        float ahead = dot(normalize(way.xz + 1e-4), normalize(uLight.xz + 1e-4));
        vec3 lights = uLightColor.rgb * uLight.w * (0.15 + 0.85 * smoothstep(0.9, 1.0, ahead));
        for (int i = 0; i < int(uWeather.z); ++i)
        {
            vec3 off = uPointLights[i * 3].xyz - vWorld;
            float near = clamp(1.0 - dot(off, off) * uPointLights[i * 3].w * 0.7, 0.0, 1.0);
            lights += uPointLights[i * 3 + 1].rgb * near * near;
        }
        pictured += lights * glitter;
        cover = max(cover, min(Grey(lights), 1.0) * glitter);
    }
    oColor = vec4(_FogOn > 0.0 ? ApplyFog(surface, pictured) : surface + pictured, cover);
}
)glsl"
