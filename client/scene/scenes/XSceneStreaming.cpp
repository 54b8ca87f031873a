// Fade-in of streamed scenes, and access of their loaders to the register.

#include "client/assets/XShader.h"
#include "client/scene/scenes/XScene.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

using AssetManagement::AssetInternalLoader;

REGISTER(XScene::EntityDistanceComparer)
{
    c.Constructor<Vector3>();
    c.Field<&XScene::EntityDistanceComparer::targetPosition>("targetPosition");
    c.Operation<&XScene::EntityDistanceComparer::Compare>("Compare");
}

// The ids are resolved once, when the static data is set up; the calls below then pass these
// numbers instead of names.
State<std::int32_t> XScene::s_bayerDitherId = PropertyId("_BayerDither4x4").value;
State<std::int32_t> XScene::s_ditherScaleId = PropertyId("_DitherScale").value;
State<std::int32_t> XScene::s_fadeCenterId = PropertyId("_DitherGlobalCircleFadeAnimaCenter").value;
State<std::int32_t> XScene::s_fadeParamsId = PropertyId("_DitherGlobalCircleFadeAnimaParams").value;

// Just stores the values; the shaders get them at the next Streaming_PlayFadeinAnimation.
void XScene::Streaming_SetDitherInfo(const std::string& textureName, float scale)
{
    s_ditherTextureName = textureName;
    s_ditherScale = scale;
}

void XScene::Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                           float delay)
{
    Streaming_PlayFadeinAnimation(x, y, z, radius, duration, delay, _fadeInAnima_spread,
                                  _fadeInAnima_roughness);
}

void XScene::Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                           float delay, float spread, float roughness)
{
    // If the texture isn't found, the one set earlier stays in place and the fade still starts.
    if (Texture* dither = XShader::GetTexture(s_ditherTextureName))
        ShaderGlobals::SetTexture(s_bayerDitherId.stored(), dither);
    ShaderGlobals::SetFloat(s_ditherScaleId.stored(), s_ditherScale);
    s_temp_v4_1 = {x, y, z, radius};
    ShaderGlobals::SetVector(s_fadeCenterId.stored(), s_temp_v4_1);
    // The shaders get points in time, not lengths: at real time 100, a delay of 0.5 and a duration
    // of 2 give a start of 100.5 and an end of 102.5.
    const auto start = static_cast<float>(Clock::realTime() + delay);
    // Kept in a static member, because Streaming_FollowActiveScene sends the same vector again.
    s_temp_v4_2 = {start, start + duration, roughness, spread};
    ShaderGlobals::SetVector(s_fadeParamsId.stored(), s_temp_v4_2);
    // The fade belongs to the scene that is active at this moment, so the new scene has to be made
    // active before the call.
    s_fadingScene = Scenes::active();
    // Removing first leaves a single subscription, however often a fade is played.
    Scenes::onActiveChanged.Remove(&Streaming_FollowActiveScene);
    Scenes::onActiveChanged.Add(&Streaming_FollowActiveScene);
}

/// All scenes share the shaders' values; without a reset the next scene would appear slowly, too.
void XScene::Streaming_FollowActiveScene(Scene* /*before*/, Scene* scene)
{
    // On return to the fading scene the old times are sent again, so the fade goes on by the clock
    // and doesn't start over.
    ShaderGlobals::SetVector(s_fadeParamsId.stored(), scene == s_fadingScene ? s_temp_v4_2 : Vector4(0));
}

std::int32_t XScene::EntityDistanceComparer::Compare(const Component& a, const Component& b) const
{
    // The order is reversed, farthest first: with a at distance 10 and b at 3 the result is -1,
    // which puts a in front.
    const float toA = glm::distance(a.transform()->position(), targetPosition);
    const float toB = glm::distance(b.transform()->position(), targetPosition);
    return toA > toB ? -1 : toA < toB ? 1 : 0;
}

std::vector<Ref<Component>>
XScene::Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& handles, Vector3 position)
{
    std::vector<Ref<Component>> sorted;
    // Compare dereferences both handles, so null ones are left out and the result can be shorter
    // than the input.
    std::copy_if(handles.begin(), handles.end(), std::back_inserter(sorted),
                 [](const Ref<Component>& handle) { return handle != nullptr; });
    const EntityDistanceComparer comparer{position};
    // A stable sort keeps handles at equal distances in the order they came in, so repeated calls
    // give the same result.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](const Ref<Component>& a, const Ref<Component>& b)
                     { return comparer.Compare(*a, *b) < 0; });
    return sorted;
}

namespace
{
/// Class names, since the groups' classes belong to the streaming code.
Object* TakeGroup(AssetInternalLoader* loader, std::string_view kind)
{
    const Class* record = Class::Find(kind);
    // Gives null for an unknown class, a null loader or a load still under way, so a caller that
    // gets null during a load has to ask again later.
    return record && loader && loader->IsDone() ? loader->GetRawObject(*record) : nullptr;
}
} // namespace

Object* XScene::Streaming_GetRawMeshRefGroup(AssetInternalLoader* loader)
{
    return TakeGroup(loader, "XStreamingMeshRefGroup");
}

Object* XScene::Streaming_GetRawMaterialhRefGroup(AssetInternalLoader* loader)
{
    return TakeGroup(loader, "XStreamingMaterialRefGroup");
}
