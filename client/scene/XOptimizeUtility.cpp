/*
 * Gives scripts one-call helpers that put effects, quality settings and mixer groups on scene
 * objects, and a few text functions. Components are obtained rather than simply added, so a
 * repeated call works on the one that is there. Shaders load on their own time: some effects get
 * theirs through `WithShaders`, which waits for the loading to finish, and others take what is
 * there at the call. The bloom quality calls reach every camera found below the object and let it
 * work out its settings anew.
 */
#include "client/scene/XOptimizeUtility.h"

#include "client/assets/XShader.h"
#include "client/core/EngineExtension.h"
#include "client/core/PersistentObject.h"
#include "client/scene/DebugOverlay.h"
#include "client/scene/posteffects/BloomQuality.h"
#include "client/scene/quality/ParticleQualityComponent.h"
#include "client/scene/sound/AudioManager.h"
#include "engine/animation/SpringManager.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/media/AudioSource.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

using namespace XImageEffects;
using T = XOptimizeUtility;

REGISTER(XOptimizeUtility)
{
    c.Operation<&T::CreateBloom>("CreateBloom");
    c.Operation<&T::CreateBloomPlus>("CreateBloomPlus");
    c.Operation<&T::CreateCorrectionRamp>("CreateCorrectionRamp");
    c.Operation<&T::CreateDepthOfField>("CreateDepthOfField");
    c.Operation<&T::CreateCameraUnreal>("CreateCameraUnreal");
    c.Operation<&T::CreatePPV2>("CreatePPV2");
    c.Operation<&T::DynamicBoneEnabled>("DynamicBoneEnabled");
    c.Operation<&T::AudioMixerGroupInit>("AudioMixerGroupInit");
    c.Operation<&T::InitSceneParticleQuality>("InitSceneParticleQuality");
    c.Operation<&T::BloomQualityInit>("BloomQualityInit");
    c.Operation<&T::BloomQualitySetPostState>("BloomQualitySetPostState");
    c.Operation<&T::InitDebug>("InitDebug");
    c.Operation<&T::GetSubStringLen>("GetSubStringLen");
    c.Operation<&T::GetGsubString>("GetGsubString");
    c.Operation<&T::StrCutter>("StrCutter");
    c.Operation<&T::FormatFightModulus>("FormatFightModulus");
    c.Operation<&T::FloatToString>("FloatToString");
}

namespace
{
// Gives the component that the object already has or adds one, so setting up an object twice does
// not stack effects.
template <class Effect>
Effect* Obtain(SceneObject& go)
{
    return EngineExtension::TryAddComponent<Effect>(go);
}

/// Now, or as soon as the shaders are there.
void WithShaders(Action<> take)
{
    // The action may run inside this call or long after it, so it must own what it uses and hold
    // no reference to a caller's locals.
    if (XShader::isInitSuccessful)
        take();
    else
        XShader::onShaderInitFinish.Add(take);
}

/// Gives the effect its shader then.
template <class Effect>
Effect* WithShader(Effect* effect, const char* name)
{
    // The `Ref` lets the action notice an effect that is gone by the time the shaders arrive. Only
    // the pointer to the name is kept, so the name must be a literal or live as long.
    WithShaders(
        [effect = Ref<Effect>(effect), name]
        {
            if (effect)
                effect->shader = XShader::GetShader(name);
        });
    return effect;
}

// Visits the `BloomQuality` on each camera's own object, not on `go`, and adds one where it is
// lacking. Even a call that only means to change a setting therefore leaves the component behind.
template <class F>
void ForEachCamera(SceneObject& go, F&& visit)
{
    for (const Ref<Component>& camera : go.GetComponentsInChildren(ClassOf<Camera>(), true))
        if (camera)
            visit(*EngineExtension::TryAddComponent<BloomQuality>(*camera->sceneObject()));
}
} // namespace

FastBloom* T::CreateBloom(SceneObject& go)
{
    return WithShader(Obtain<FastBloom>(go), "X_Shader/P_PosEffect/FastBloom");
}

CameraUnreal* T::CreateCameraUnreal(SceneObject& go)
{
    return WithShader(Obtain<CameraUnreal>(go), "X_Shader/P_PosEffect/PosEffectCameraUnreal");
}

BloomPlus* T::CreateBloomPlus(SceneObject& go)
{
    auto* bloom = Obtain<BloomPlus>(go);
    // Unlike `CreateBloom`, this takes the shaders at once and nothing sets them again later, so
    // the shaders should be loaded before the call. `CreateCorrectionRamp` and
    // `CreateDepthOfField` work the same way.
    bloom->lensFlareShader = XShader::GetShader("Hidden/LensFlareCreate");
    bloom->screenBlendShader = XShader::GetShader("Hidden/BlendForBloom");
    bloom->blurAndFlaresShader = XShader::GetShader("Hidden/BlurAndFlares");
    bloom->brightPassFilterShader = XShader::GetShader("Hidden/BrightPassFilter2");
    return bloom;
}

ColorCorrectionRamp* T::CreateCorrectionRamp(SceneObject& go)
{
    auto* ramp = Obtain<ColorCorrectionRamp>(go);
    ramp->shader = XShader::GetShader("X_Shader/P_PosEffect/ColorCorrectionEffect");
    return ramp;
}

DepthOfField* T::CreateDepthOfField(SceneObject& go)
{
    auto* depth = Obtain<DepthOfField>(go);
    depth->shader = XShader::GetShader("X_Shader/P_PosEffect/DepthOfFieldHdr");
    return depth;
}

PostProcessLayer* T::CreatePPV2(SceneObject& go, Ref<PostProcessHandle>& handle)
{
    // The caller gets the handle through the reference, which replaces what it held, and the layer
    // as the result.
    handle = PostProcessUtility::ApplyPPVToCamera(&go);
    WithShaders(
        []
        {
            // The resources are shared and not tied to this camera, so the action captures
            // nothing. If the object is absent or of another type, the cast gives null and `Init`
            // receives that.
            const Ref<Object> resources = XShader::GetOther("PostProcessResources");
            PostProcessUtility::Init(dynamic_cast<PostProcessResources*>(resources.get()));
        });
    return handle->layer();
}

void T::DynamicBoneEnabled(SceneObject& go, bool value)
{
    // Springs and their managers are switched together; other components on these objects stay as
    // they are.
    for (const Class* kind : {&ClassOf<SpringBone>(), &ClassOf<SpringManager>()})
        for (const Ref<Component>& bone : go.GetComponentsInChildren(*kind))
            if (bone)
                bone->setEnabled(value);
}

void T::AudioMixerGroupInit(SceneObject& go, const std::string& groupName)
{
    go.ForEachInChildren<AudioSource>(false,
                                      [&](AudioSource& source)
                                      {
                                          // A source that already has a group keeps it, so a
                                          // second call with another name changes nothing for it.
                                          // With an empty name, a source called "Wind" asks for
                                          // the group "Wind".
                                          if (!source.group)
                                              source.group = AudioManager::GetMixerGroup(
                                                  groupName.empty() ? source.name() : groupName);
                                      });
}

ParticleQualityComponent* T::InitSceneParticleQuality(SceneObject& go, bool async)
{
    auto* quality = Obtain<ParticleQualityComponent>(go);
    // Also set on a component that was there before, so the latest call decides.
    quality->async = async;
    return quality;
}

void T::BloomQualityInit(SceneObject& go, bool isUI, std::int32_t qualityType, bool checkPostState)
{
    ForEachCamera(go,
                  [&](BloomQuality& quality)
                  {
                      quality.isUI = isUI;
                      quality.checkPostState = checkPostState;
                      // Scripts count the types from 1 and the enumeration from 0: 1 becomes 0 and
                      // 3 becomes 2. Any other number, such as 0 or 4, leaves the type as it was.
                      if (qualityType >= 1 && qualityType <= 3)
                          quality.bloomType = static_cast<BloomQuality::BloomType>(qualityType - 1);
                      // Comes after the fields are set, because it works from them.
                      quality.UpdateQuality();
                  });
}

void T::BloomQualitySetPostState(SceneObject& go, bool checkPostState)
{
    ForEachCamera(go,
                  [&](BloomQuality& quality)
                  {
                      // Changes this one setting and keeps the type and `isUI` from
                      // `BloomQualityInit`.
                      quality.checkPostState = checkPostState;
                      quality.UpdateQuality();
                  });
}

void T::InitDebug()
{
    // The overlay sits on a persistent object found by name, and a second call finds the component
    // already there.
    EngineExtension::TryAddComponent<DebugOverlay>(*FindPersistentObject("DebugOverlay"));
}

std::int32_t T::GetSubStringLen(const std::string& str)
{
    // Counts UTF-16 units, as `StrCutter` does, so lengths from here fit its `Num`. A Chinese
    // character counts as one though it takes three bytes, an emoji outside the basic plane as
    // two.
    return static_cast<std::int32_t>(Utf8::Utf16Length(str));
}

std::string T::GetGsubString(std::string str)
{
    constexpr std::string_view c_mark = "[u]";
    // Replaces each "[u]" with "&", so "a[u]b" becomes "a&b". The step forward skips the "&" just
    // written, and the search goes on behind it.
    for (std::size_t at = 0; (at = str.find(c_mark, at)) != std::string::npos; ++at)
        str.replace(at, c_mark.size(), "&");
    return str;
}

std::string T::StrCutter(const std::string& pstr, std::int32_t Num)
{
    // Checked before the cast, which would turn -1 into a huge length. Zero is allowed and gives
    // an empty text.
    if (Num < 0)
        throw std::out_of_range("StrCutter: a text has no " + std::to_string(Num) + " characters");
    return std::string(Utf8::Utf16Prefix(pstr, static_cast<std::size_t>(Num)));
}

std::string T::FormatFightModulus(const std::string& pStr)
{
    std::string text;
    for (std::size_t at = 0, index = 0; at < pStr.size(); ++index)
    {
        Utf8::Append(text, Utf8::Next(pStr, at));
        // The index counts whole characters, not bytes, so no character is split. A comma is added
        // only when more text follows: "1234567890" becomes "12345,678,90", "12345678" becomes
        // "12345,678" and "12345" stays as it is.
        if ((index == 4 || index == 7) && at < pStr.size())
            text += ',';
    }
    return text;
}

std::string T::FloatToString(float value)
{
    const std::string text = ToText(value);
    // A text with an exponent is read back as a double and written again. Going through the text
    // keeps its short digits; widening the float itself would turn 1e-5 into 9.99999974e-6.
    return text.find_first_of("Ee") == std::string::npos ? text : ToText(std::strtod(text.c_str(), nullptr));
}
