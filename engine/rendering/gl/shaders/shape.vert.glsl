R"glsl(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec4 aUv0;
layout(location = 4) in vec4 aUv1;
layout(location = 5) in vec4 aUv2;
layout(location = 6) in vec4 aUv3;
layout(location = 7) in vec4 aTangent;
layout(location = 8) in uvec4 aBones;
layout(location = 9) in vec4 aWeights;

uniform mat4 uLocalToWorld;
uniform vec2 uTexelScale;
uniform mat4 uWorldToCanvas;

out vec3 vWorld;
out vec3 vNormal;
out vec4 vColor;
out vec2 vUv;
out vec4 vUv1;
out vec2 vCanvas;

#if defined(SKINNED) || defined(INSTANCED)
layout(std140) uniform Bones
{
    vec4 uBones[256 * 3]; // three rows for each bone, or for each place
};
#endif
#ifdef SKINNED
mat4 SkinMatrix()
{
    mat4 rows = mat4(0.0);
    for (int i = 0; i < 4; ++i)
    {
        int bone = int(aBones[i]) * 3;
        rows += aWeights[i] * mat4(uBones[bone], uBones[bone + 1], uBones[bone + 2], vec4(0, 0, 0, 1));
    }
    return transpose(rows);
}
#endif

#ifdef OUTLINE
uniform float _VertexOffsetAlongNormal;
#endif

#ifdef XRAY
uniform int uPass;
#endif

#ifdef SURFACE
uniform vec4 _Color;
#endif
#ifdef BODY
out vec3 vBindPosition;
#endif

#ifdef PROJECTED
uniform mat4 uWorldToPicture;
out vec4 vPicture;
#endif

#ifdef TEXT_MESH
out vec2 vTexel;
flat out vec4 vStyle; // colours of outline and underlay, first two parameters
flat out float vStyle3;
#endif

#ifdef TWEEN
uniform float _SpeedMove;
uniform float _ArangeX;
uniform float _ArangeY;
uniform float _Frequency;
#endif

void main()
{
#ifdef SKINNED
    mat4 toWorld = SkinMatrix();
#elif defined(INSTANCED)
    int place = gl_InstanceID * 3;
    mat4 toWorld = transpose(mat4(uBones[place], uBones[place + 1], uBones[place + 2], vec4(0, 0, 0, 1)));
#else
    mat4 toWorld = uLocalToWorld;
#endif
    vec3 position = aPosition;
#ifdef OUTLINE
    position += aNormal * _VertexOffsetAlongNormal;
#endif
#ifdef TWEEN
    position.xy += vec2(_ArangeX, _ArangeY) * sin(uEye.w * _SpeedMove * max(_Frequency, 1.0));
#endif
    vWorld = (toWorld * vec4(position, 1.0)).xyz;
#ifdef WIND
    // What grows sways, the more the higher it is above its root.
    float height = clamp(vWorld.y - toWorld[3].y, 0.0, 4.0);
    float gust = sin(uEye.w * 1.4 - vWorld.x * 0.25 - vWorld.z * 0.15) + 0.4 * sin(uEye.w * 3.7 + vWorld.x + vWorld.z);
    vWorld.xz += vec2(0.03, 0.018) * height * gust;
#endif
    // Right under uneven scales too, since each axis is divided by its length squared.
    mat3 axes = mat3(toWorld);
    vec3 squares = vec3(dot(axes[0], axes[0]), dot(axes[1], axes[1]), dot(axes[2], axes[2]));
    vNormal = axes * (aNormal / max(squares, vec3(1e-12)));
#ifdef BODY
    vBindPosition = aPosition;
#endif
#ifdef SURFACE
    // Here, since drawing in software starts anew whenever the pixels' values change.
    vColor = aColor * _Color;
#else
    vColor = aColor;
#endif
    vUv = aUv0.xy * uTexelScale;
    vUv1 = aUv1;
    vCanvas = (uWorldToCanvas * vec4(vWorld, 1.0)).xy;
#ifdef PROJECTED
    vPicture = uWorldToPicture * vec4(vWorld, 1.0);
#endif
#ifdef TEXT_MESH
    vTexel = aUv0.xy;
    // Lines under and through a text have their parameters in the tangent.
    bool isGlyph = aTangent.x == 1.0 && aTangent.y == 1.0;
    vStyle = vec4(aUv2.xy, isGlyph ? aUv3.xy : aTangent.xy);
    vStyle3 = aTangent.w;
#endif
    gl_Position = uWorldToClip * vec4(vWorld, 1.0);
#ifdef XRAY
    // Only what is a good deal nearer hides something: not its own arm.
    if (uPass == 1)
    {
        vec4 nearer = uWorldToClip * vec4(vWorld + normalize(uEye.xyz - vWorld), 1.0);
        gl_Position.z = nearer.z / nearer.w * gl_Position.w;
    }
#endif
}
)glsl"
