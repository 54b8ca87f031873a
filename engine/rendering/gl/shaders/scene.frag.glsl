R"glsl(
// The ground and what stands on it.
uniform sampler2D uLightmap;
uniform vec4 uLightmapScaleOffset;
uniform float uHasLightmap;
#ifdef PLANAR_REFLECTION
uniform sampler2D _ReflectionTex; // of a polished floor: the room upside down, as the camera sees it
uniform vec2 uTargetSize;
#endif
uniform vec4 _EmissionColor; // how strongly lit windows and lanterns shine by themselves
uniform float _EmissionFrom; // only where the surface is brighter than that
#ifdef LAND
uniform sampler2D _DetailTex; // grass and pebbles, around a middle grey
uniform float HAS_DetailTex;
uniform float _DetailScale; // metres that it covers
uniform sampler2D _ShadeTex; // how much of the sun comes past trees and houses
uniform float HAS_ShadeTex;
#endif
uniform vec4 _DitherFadeAnimaParams;
uniform vec4 _DitherGlobalCircleFadeAnimaCenter; // w: the radius
uniform vec4 _DitherGlobalCircleFadeAnimaParams; // start and end time; the soft edge's share of the radius

/// How much is there of a world that appears in a growing circle.
float InCircle()
{
    vec4 circle = _DitherGlobalCircleFadeAnimaCenter;
    float away = min(distance(vWorld.xz, circle.xz) / max(circle.w, 1e-4), 1.0);
    float edge = max(_DitherGlobalCircleFadeAnimaParams.z, 1e-3);
    return (Progress(_DitherGlobalCircleFadeAnimaParams) * (1.0 + edge) - away) / edge;
}

#ifdef SNOWY
/// Lies on what faces the sky, first in patches.
vec3 Snowed(vec3 color, vec3 normal)
{
    float patches = Noise(vWorld.xz * 0.7) * 0.6 + Noise(vWorld.xz * 3.1) * 0.4;
    float level = 1.05 - uWeather.y * 0.65;
    float cover = smoothstep(level, level + 0.2, normal.y * 0.85 + (patches - 0.5) * 0.4 + 0.1);
    return mix(color, vec3(0.7, 0.75, 0.83), cover * 0.95);
}

#endif

#ifdef WET
/// Rings that spread where drops fall, as a slope.
vec2 Rings(vec2 at)
{
    vec2 cell = floor(at), slope = vec2(0.0);
    float seed = Hash(cell), age = fract(uEye.w * 0.9 + seed);
    float round = floor(uEye.w * 0.9 + seed);
    vec2 middle = 0.3 + 0.4 * vec2(Hash(cell + round), Hash(cell - round));
    vec2 way = fract(at) - middle;
    float away = length(way), off = away - age * 0.3;
    return way / max(away, 1e-3) * sin(off * 90.0) * smoothstep(0.07, 0.0, abs(off)) * (1.0 - age);
}

/// Dark and shiny, with puddles that mirror the sky.
vec3 Wetted(vec3 color, vec3 normal, vec3 sky)
{
    vec3 toEye = uEye.xyz - vWorld;
    float away = length(toEye), flatness = smoothstep(0.95, 0.995, normal.y);
    toEye /= away;
    float spots = Noise(vWorld.xz * 0.45) * 0.65 + Noise(vWorld.xz * 1.7) * 0.35;
    float puddle = smoothstep(0.55, 0.68, spots) * flatness * uWeather.x * smoothstep(60.0, 25.0, away);
    if (puddle > 0.0)
        normal = normalize(mix(normal, vec3(0, 1, 0), puddle) +
                           vec3(Rings(vWorld.xz * 1.6) + Rings(vWorld.zx * 2.3 + 7.7), 0.0).xzy * 0.35 * puddle);
    float fresnel = pow(1.0 - clamp(dot(normal, toEye), 0.0, 1.0), 4.0);
    color *= 1.0 - uWeather.x * (0.25 + 0.15 * flatness);
    color = mix(color, sky * 0.85, uWeather.x * clamp(fresnel * 0.2 + puddle * (0.25 + 0.5 * fresnel), 0.0, 0.8));
    float specular = pow(max(dot(reflect(-toEye, normal), normalize(uLight.xyz + vec3(0, 1e-4, 0))), 0.0), 60.0);
    return color + uLightColor.rgb * uLight.w * specular * uWeather.x * (0.15 + 0.6 * puddle);
}
#endif

void main()
{
    vec4 color = BaseColor();
    vec3 normal = Normal();
#ifdef LAND
    if (HAS_DetailTex > 0.0)
    {
        // Once more at another size, so that nobody sees it repeat.
        vec2 at = vWorld.xz / max(_DetailScale, 0.01);
        color.rgb *= 4.0 * texture(_DetailTex, at).rgb * texture(_DetailTex, at.yx * 0.137).rgb;
    }
#endif
#ifdef CLOUDS
    // They drift and change their shape.
    vec2 drift = vec2(uEye.w * 0.02, uEye.w * 0.007);
    float thick = Noise(vUv * 5.0 + drift) * 0.55 + Noise(vUv * 13.0 + drift * 3.0) * 0.3 +
                  Noise(vUv * 31.0 + drift * 7.0) * 0.15;
    color = vec4(color.rgb * (0.8 + 0.4 * thick), color.a * smoothstep(0.4, 0.75, thick));
#endif
#ifdef SNOWY
    color.rgb = Snowed(color.rgb, normal);
#endif
    float bright = max(color.r, max(color.g, color.b));
    vec3 emissive = color.rgb * _EmissionColor.rgb * step(_EmissionFrom, bright);
#ifdef POINT_LIGHTS
    emissive += color.rgb * PointLighting(normal);
#endif
    vec3 diffuse = uAmbient.rgb * (1.0 + 0.25 * normal.y); // more of it comes from the sky
    if (uHasLightmap > 0.0)
        diffuse = texture(uLightmap, vUv1.xy * uLightmapScaleOffset.xy + uLightmapScaleOffset.zw).rgb * 2.0;
    else if (uLight.w > 0.0)
    {
        float sun = max(dot(normal, normalize(uLight.xyz)), 0.0);
#ifdef LAND
        // Under clouds there is hardly a shadow.
        if (HAS_ShadeTex > 0.0)
            sun *= mix(texture(_ShadeTex, vUv1.xy).r, 1.0, 0.2 + 0.6 * max(uWeather.x, uWeather.y));
#endif
        diffuse += uLightColor.rgb * sun;
    }
    color.rgb *= diffuse;
#ifdef WET
    color.rgb = Wetted(color.rgb, normal, mix(uAmbient.rgb * 1.6, uFogColor.rgb, 0.5 + 0.5 * uFogRange.z));
#endif

#ifdef PLANAR_REFLECTION
    color.rgb = mix(color.rgb, texture(_ReflectionTex, gl_FragCoord.xy / uTargetSize).rgb, 0.4);
#endif

    // A piece that has just been loaded appears pixel by pixel.
    float shown = min(Progress(_DitherFadeAnimaParams), InCircle());
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    if (shown < 1.0 && float((cell.x * 7 + cell.y * 11) % 16) + 0.5 >= shown * 16.0)
        discard;
    oColor = vec4(ApplyFog(color.rgb, emissive), color.a);
}
)glsl"
