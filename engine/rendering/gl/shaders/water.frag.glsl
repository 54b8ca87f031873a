R"glsl(
// Waves that mirror what stands around them, or the sky alone.
uniform vec4 _TintColor;
uniform vec4 _Color;
uniform float _FogOn;
#ifdef MIRRORING
uniform sampler2D _ReflectionTex; // the surroundings upside down, as the camera sees them
uniform sampler2D _RefractionTex; // the bed; its alpha tells where there is any
uniform float HAS_RefractionTex;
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

#ifndef MIRRORING
/// A light on the waves: drawn out towards the eye, and broken up.
float Trail(vec3 mirrored, vec3 toLight)
{
    vec3 off = (mirrored - toLight) * vec3(1.0, 0.3, 1.0);
    return exp(-180.0 * dot(off, off));
}
#endif

void main()
{
    vec4 color = Painted() * _TintColor;
    // Far away the waves run together.
    vec3 toEye = uEye.xyz - vWorld;
    float away = length(toEye);
    toEye /= away;
    vec2 slope = Slope(vWorld.xz + sin(vWorld.zx * 0.37) * 1.7, uEye.w) * (25.0 / (25.0 + away));
    vec3 normal = normalize(vec3(-slope.x * 0.15, 1.0, -slope.y * 0.15));
    float upright = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    float glancing = 0.06 + 0.94 * upright * upright * upright * upright;

#ifdef MIRRORING
    vec3 mirrored = texture(_ReflectionTex, gl_FragCoord.xy / uTargetSize + slope * 0.012).rgb;
#else
    vec3 way = reflect(-toEye, normal);
    vec3 mirrored = mix(uFogColor.rgb, uAmbient.rgb * 1.3, smoothstep(0.0, 0.7, way.y));
#endif
    vec3 shine = uAmbient.rgb + uLightColor.rgb * uLight.w * 0.5;
    float glint = max(dot(reflect(-toEye, normal), normalize(uLight.xyz + vec3(0, 1e-4, 0))), 0.0);
    glint = Power8(Power8(glint)) * 0.6;
    shine *= 1.0 + 0.12 * (slope.x + slope.y); // the side towards the light
    vec3 water = color.rgb * shine;
    // The mesh says where it is shallow: there it ends softly.
    float deep = clamp(vColor.a / max(_Color.a, 1e-3), 0.0, 1.0);
    float cover = clamp(color.a + glancing * 0.5 + glint, 0.0, 1.0) * deep;
#ifdef MIRRORING
    if (HAS_RefractionTex > 0.0)
    {
        // The waves bend what lies under them.
        vec4 bed = texture(_RefractionTex, gl_FragCoord.xy / uTargetSize + slope * 0.008);
        water = mix(water, bed.rgb, bed.a * (1.0 - color.a));
        cover = max(cover, bed.a);
    }
#endif
    vec3 surface = mix(water, mirrored, clamp(glancing, 0.0, 0.9) * deep) + uLightColor.rgb * uLight.w * glint * deep;
    vec3 lights = vec3(0.0);
#ifndef MIRRORING
    lights = uLightColor.rgb * uLight.w * Trail(way, normalize(uLight.xyz + vec3(0, 1e-4, 0))) * 0.5;
    for (int i = 0; i < int(uWeather.z); ++i)
        lights += uLamps[i * 3 + 1].rgb * Trail(way, normalize(uLamps[i * 3].xyz - vWorld));
    lights *= deep;
    cover = max(cover, min(Grey(lights), 1.0));
#endif
    oColor = vec4(_FogOn > 0.0 ? InAir(surface, lights) : surface + lights, cover);
}
)glsl"
