R"glsl(
// What all draws of one camera have in common.
layout(std140) uniform View
{
    mat4 uWorldToClip;
    vec4 uEye;      // w: seconds since the start
    vec4 uFogColor;
    vec4 uFogRange; // start, 1 / length, 1 when fog is on
    vec4 uAmbient;
};
)glsl"
