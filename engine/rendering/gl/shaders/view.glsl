R"glsl(
// What all draws of one camera have in common.
layout(std140) uniform View
{
    mat4 uWorldToClip;
    vec4 uEye;            // w: seconds since the start
    vec4 uFogColor;
    vec4 uFogRange;       // start, 1 / length, 1 when fog is on, how much thicker than that
    vec4 uHeightFogColor; // a: how thick
    vec4 uHeightFogRange; // the height above which there is none, 1 / height of the layer
    vec4 uAmbient;
    vec4 uWeather;        // how wet and how snowy it is; z: number of point lights
    vec4 uPointLights[8 * 3];   // position and 1 / range², colour, direction and cosine of half the angle
};

/// From 0 at the start time in x to 1 at the end time in y; 1 when no times are set.
float Progress(vec4 timed)
{
    return timed.y > 0.0 ? clamp((uEye.w - timed.x) / max(timed.y - timed.x, 1e-4), 0.0, 1.0) : 1.0;
}

/// How far something timed has got: start and end time, target and start value.
float TimedValue(vec4 timed, float otherwise)
{
    return timed.y > 0.0 ? mix(timed.w, timed.z, Progress(timed)) : otherwise;
}
)glsl"
