// Drives the animation controllers of an entity's parts.

#include "client/assets/AssetWanted.h"
#include "client/avatar/parts/XAvatarPart.h"
#include "client/core/EngineExtension.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/looks/XAvatarAnimationMessageAgent.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/AskedNames.h"
#include "engine/animation/OverrideController.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

using Matter = PartControllers::Matter;

// Parameters that this code knows by itself: Anim_PlayWalk sets the first two, and
// Anim_SetTriggerInteger treats the third differently. Other ids come from the callers.
static const std::int32_t s_state_hash = AskedNames::Own("stateInt");
static const std::int32_t s_stand_hash = AskedNames::Own("standTrigger");
static const std::int32_t s_ride_hash = AskedNames::Own("rideTrigger");

EXTEND(GMEntity)
{
    using E = GMEntity;
    using I = std::int32_t;
    using S = const std::string&;
    c.Static<&E::s_run_tag>("s_run_tag");
    c.Static<&E::onAnimationClipEvent>("onAnimationClipEvent");
    c.Field<&E::standBlendTreeIdx>("standBlendTreeIdx", Marks::Read);
    c.Field<&E::runBlendTreeIdx>("runBlendTreeIdx", Marks::Read);
    c.Field<&E::crossBool>("crossBool", Marks::Read);
    c.Property<&E::runAnimationSpeed, &E::setRunAnimationSpeed>("runAnimationSpeed");
    c.Operation<&E::Anim_PlayStand>("Anim_PlayStand");
    c.Operation<&E::Anim_PlayRun>("Anim_PlayRun");
    // Moves 2 and 3 have no methods of their own; scripts reach them by these names.
    c.Operation<[](E& e, I tag) { e.Anim_PlayMove(2, tag); }>("Anim_PlayRunAdd");
    c.Operation<[](E& e, I tag) { e.Anim_PlayMove(3, tag); }>("Anim_PlayRunAway");
    c.Operation<&E::Anim_PlayWalk>("Anim_PlayWalk");
    c.Operation<&E::Anim_StandRunBlendIndex>("Anim_StandRunBlendIndex");
    // Three script names share one method, whose double holds any 32-bit integer, bool or float
    // exactly.
    c.Operation<[](E& e, I id, I value, I tag) { e.Anim_SetValue(id, value, tag); }>("Anim_SetInteger");
    c.Operation<[](E& e, I id, bool value, I tag) { e.Anim_SetValue(id, value, tag); }>("Anim_SetBool");
    c.Operation<[](E& e, I id, float value, I tag) { e.Anim_SetValue(id, value, tag); }>("Anim_SetFloat");
    c.Operation<&E::Anim_SetTrigger>("Anim_SetTrigger");
    c.Operation<&E::Anim_SetTriggerInteger>("Anim_SetTriggerInteger");
    c.Operation<&E::Anim_PlayAnim>("Anim_PlayAnim");
    c.Operation<&E::Anim_GetInteger>("Anim_GetInteger");
    c.Operation<&E::Anim_SetSpeed>("Anim_SetSpeed");
    c.Operation<&E::Anim_SetUpdateMode>("Anim_SetUpdateMode");
    c.Operation<&E::Anim_SetAnimUpdate>("Anim_SetAnimUpdate");
    c.Operation<&E::Anim_GetAnimator>("Anim_GetAnimator");
    c.Operation<Overload<I, S, I>(&E::Anim_GetAnimationClip)>("Anim_GetAnimationClip");
    c.Operation<[](E&, const AnimationController* controller, S clip)
                { return E::Anim_GetAnimationClip(controller, clip); }>("Anim_GetAnimationClip");
    c.Operation<[](E& e, I part, S clip, I index) {
        return e.Anim_GetAnimationClip(part, clip, index) != nullptr;
    }>("Anim_IsAnimationClipExist");
    c.Operation<[](E&, AnimationController* controller, S clip) {
        return E::Anim_GetAnimationClip(controller, clip) != nullptr;
    }>("Anim_IsAnimationClipExist");
    c.Operation<[](E& e, S assetName, I partType)
                {
                    AssetManagement::FindsAsset(
                        assetName); // it loads later, when nobody knows who asked for it
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, true))
                        part->setAnimationAssetName(assetName);
                }>("Anim_SetAnimationController");
    c.Operation<[](E& e, S exName, I partType)
                {
                    if (XAvatarPart* part = e.Utility_GetPartByType(partType, true))
                        part->setAnimationExName(exName);
                }>("Anim_SetAnimationControllerEx");
    // No value means that the part is missing; an empty text means that the part is there without
    // an asset name.
    c.Operation<[](E& e, I partType) -> std::optional<std::string>
                {
                    const XAvatarPart* part = e.Utility_GetPartByType(partType, true);
                    return part ? std::optional(part->animationAssetName()) : std::nullopt;
                }>("Anim_GetAnimationController");
    c.Operation<&E::Anim_AddAnimationClipEvent>("Anim_AddAnimationClipEvent");
    c.Operation<&E::Anim_ClearAnimationClipEvent>("Anim_ClearAnimationClipEvent");
    c.Operation<&E::Anim_GetMessageAgent>("Anim_GetMessageAgent");
    c.Operation<[](E& e, I partType, S clip)
                {
                    if (XAvatarAnimationMessageAgent* agent = e.Anim_GetMessageAgent(partType))
                        agent->RemoveEvent(clip);
                }>("Anim_RemoveMessageAgentEvent");
    c.Operation<[](E& e, I partType)
                {
                    if (XAvatarAnimationMessageAgent* agent = e.Anim_GetMessageAgent(partType))
                        agent->ClearEvent();
                }>("Anim_ClearMessageAgentEvent");
    c.Operation<&E::Anim_CallAnimationClipEvent>("Anim_CallAnimationClipEvent");
}

// Controllers, which come and go with the parts

void GMEntity::Anim_InitPartAnimator(XAvatarPart& part)
{
    if (!XAvatar::IsTagged(part.partType(), -1))
        return;
    if (part.transform())
        if (Ref<PartAnimators> found = PartAnimators::Of(*part.transform()->sceneObject());
            found && !found->animators.empty())
        {
            for (const Ref<AnimationController>& controller : found->animators)
            {
                // Only entities with visible tag 0 keep moving their bones while out of view; the
                // others skip that work.
                controller->cullingMode =
                    m_visibleTag == 0 ? AnimationCulling::AlwaysAnimate : AnimationCulling::SkipTransforms;
                controller->setEnabled(true);
                // A body that is hidden and shown again goes on in its state instead of starting
                // anew.
                controller->keepState = true;
            }
            // The controllers must be in the map before the steps below, which reach them through
            // it. `found` is empty from here on.
            mainAvatarAnimators.Set(part.partType(), std::move(found));
            Skin_UpdateAnimatorQuality();
        }
    Anim_UpdateAnimState();
    // Comes last, when the new controllers are registered and already have the current move value.
    mainAvatarAnimators.CatchUp(m_mainAvatar, part.partType());
}

// Takes a part's controllers out of the map. If the same model is expected back, its progress is
// kept for the controllers that will come with it.
void GMEntity::Anim_UnInitPartAnimator(std::int32_t partType)
{
    if (!XAvatar::IsTagged(partType, -1))
        return;
    // Must be fetched before Remove, after which the map no longer knows it.
    const Ref<AnimationController> last = Anim_GetAnimator(partType, 0);
    mainAvatarAnimators.Remove(partType);
    const XAvatarPart* part = Utility_GetPartByType(partType, true);
    // Equal names mean that the part still wants the model it has. With another model coming, the
    // old progress would belong to the wrong controller.
    if (last && part && !part->assetName().empty() && part->assetName() == part->curAssetName())
        // It was only put away, and will go on with what it did.
        mainAvatarAnimators.Tell(m_mainAvatar, XAvatar::typeToTag.stored().at(partType), Matter::Motion, 0,
                                 [this, before = last->progress()](AnimationController& controller)
                                 {
                                     controller.Continue(before);
                                     PartControllers::SetValue(controller, PartControllers::c_move,
                                                               movement.moveing(), m_runAnimationSpeed);
                                 });
    Anim_UpdateAnimState();
}

// Derives the move value from the movement alone, as 0 or 1. Move 2 or 3, set by Anim_PlayMove,
// therefore becomes 1 on an entity that is moving.
void GMEntity::Anim_UpdateAnimState()
{
    constexpr std::int32_t c_body = 1;
    const bool isMoving = movement.moveing();
    if (isMoving)
        s_run_tag = c_body;
    mainAvatarAnimators.ForEach(
        c_body, [&](AnimationController& controller)
        { PartControllers::SetValue(controller, PartControllers::c_move, isMoving, m_runAnimationSpeed); });
}

void GMEntity::Anim_FollowMovement()
{
    // Has to come before the update, so that the move value follows the movement again and not an
    // earlier order.
    mainAvatarAnimators.Forget(1, Matter::Value, PartControllers::c_move);
    Anim_UpdateAnimState();
}

void GMEntity::Anim_Release()
{
    Anim_PlayStand(1);
    Anim_Reset();
    // The list holds pointers, so the entity's own clip lists are worked on and not copies of
    // them.
    for (Clips* list : {&cacheLoadClipArray, &cacheLoadQueueClipArray, &notCacheLoadClipArray})
        Uninstall_CacheLoadClips(*list);
}

// Parameters and states

void GMEntity::Anim_SetValue(std::int32_t parameter, double value, std::int32_t tag)
{
    mainAvatarAnimators.SetValue(m_mainAvatar, tag, parameter, value, m_runAnimationSpeed);
}

void GMEntity::Anim_PlayStand(std::int32_t tag)
{
    Anim_SetValue(PartControllers::c_move, 0, tag);
}

// The tag is remembered because setRunAnimationSpeed, which gets none, changes the speed of the
// parts that ran last. s_run_tag is static and thus one value for all entities.
void GMEntity::Anim_PlayMove(std::int32_t move, std::int32_t tag)
{
    s_run_tag = tag;
    Anim_SetValue(PartControllers::c_move, move, tag);
}

// A walk is the run with the state parameter at 1, entered by way of the stand trigger.
void GMEntity::Anim_PlayWalk(std::int32_t tag)
{
    Anim_SetTrigger(s_stand_hash, tag);
    Anim_SetValue(s_state_hash, 1, tag);
    Anim_PlayRun(tag);
}

void GMEntity::Anim_StandRunBlendIndex(std::int32_t stand, std::int32_t run)
{
    standBlendTreeIdx = static_cast<float>(stand);
    runBlendTreeIdx = static_cast<float>(run);
    Anim_UpdateAnimState();
}

void GMEntity::setRunAnimationSpeed(float speed)
{
    // The order of the tests matters: a speed that isn't finite is never stored. An unchanged
    // speed ends here, too; after 1.5, a second 1.5 reaches no controller.
    if (std::isfinite(speed) && std::exchange(m_runAnimationSpeed, speed) != speed)
        mainAvatarAnimators.SetRunSpeed(speed, s_run_tag);
}

void GMEntity::Anim_SetSpeed(float speed, std::int32_t tag)
{
    mainAvatarAnimators.SetSpeed(m_mainAvatar, tag, speed);
}

void GMEntity::Anim_SetUpdateMode(std::int32_t mode, std::int32_t tag)
{
    // The script's mode is the index: 0 is game time, 1 fixed steps, 2 unscaled time. Other modes
    // change nothing.
    const AnimationClock clocks[] = {AnimationClock::Game, AnimationClock::Fixed, AnimationClock::Unscaled};
    if (mode >= 0 && mode < std::ssize(clocks))
        mainAvatarAnimators.ForEach(tag, [&](AnimationController& controller)
                                    { controller.updateMode = clocks[mode]; });
}

// Each controller gets its own routine, which runs on the avatar. Even with a time of 0 or less it
// waits for the next frame, so nothing advances within this call.
void GMEntity::Anim_SetAnimUpdate(float value, std::int32_t tag, float time)
{
    mainAvatarAnimators.ForEach(tag, [&](AnimationController& controller)
                                { m_mainAvatar->StartRoutine(Anim_AdvanceLater(&controller, value, time)); });
}

// The controller is taken by value, so that the routine holds its own reference across the wait.
// It is tested afterwards because its part may have gone meanwhile.
Ref<Routine> GMEntity::Anim_AdvanceLater(Ref<AnimationController> controller, float value, float time)
{
    co_await (time > 0 ? Seconds(time) : NextFrame());
    if (controller)
        controller->Advance(value);
}

// Common way into a new motion for triggers and named states. `step` makes the change; with
// `isChecked`, the same step is also handed to the clip check, which can repeat it.
void GMEntity::Anim_Start(AnimationController& controller, const Action<AnimationController*>& step,
                          bool isChecked)
{
    // State and time must be read before the step, which may leave that state.
    std::string lastName = Anim_StateName(controller, false);
    const float lastTime = Anim_StateTime(controller);
    if (IsBodyController(controller))
    {
        // What was to begin once its clip had come has been replaced.
        m_clipLoad.Drop();
        curLoadClipName.clear();
        curLoadClipAssetName.clear();
    }
    step(&controller);
    if (!isChecked)
        return;
    // The repetition may come after this call, so it holds the controller by reference count and a
    // copy of the step, and tests the controller first.
    const Ref<AnimationController> again = &controller;
    Anim_CheckAnimationClipIsNullEx(
        controller,
        [again, step]
        {
            if (again)
                step(again);
        },
        std::move(lastName), lastTime);
}

// The trigger is told as a motion rather than set as a value. The actions copy the id, because
// they may run after this call has returned.
void GMEntity::Anim_SetTrigger(std::int32_t id, std::int32_t tag)
{
    const auto fire = [id](AnimationController* controller) { controller->Set(id, 1); };
    mainAvatarAnimators.Tell(m_mainAvatar, tag, Matter::Motion, 0,
                             [=, this](AnimationController& controller)
                             { Anim_Start(controller, fire, true); });
}

// Sets a trigger and an integer in one step, so that a repetition by the clip check sets both
// again.
void GMEntity::Anim_SetTriggerInteger(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                                      std::int32_t tag, const std::string& checkClipExist)
{
    const auto fire = [=](AnimationController* controller)
    {
        controller->Set(trigger, 1);
        controller->Set(integer, integerValue);
    };
    mainAvatarAnimators.Tell(m_mainAvatar, tag, Matter::Motion, 0,
                             [=, this](AnimationController& controller)
                             {
                                 // The clip is looked up for each controller when its turn comes.
                                 // One that lacks the clip is left alone while others of the same
                                 // tag still start; an empty name asks for no clip.
                                 if (checkClipExist.empty() ||
                                     Anim_GetAnimationClip(&controller, checkClipExist))
                                     Anim_Start(controller, fire, trigger != s_ride_hash);
                             });
}

void GMEntity::Anim_PlayAnim(const std::string& name, std::int32_t tag)
{
    if (name.empty())
        return;
    const auto play = [name](AnimationController* controller) { controller->Play(name); };
    mainAvatarAnimators.Tell(m_mainAvatar, tag, Matter::Motion, 0,
                             [=, this](AnimationController& controller)
                             { Anim_Start(controller, play, true); });
}

// State queries

std::int32_t GMEntity::Anim_GetInteger(std::int32_t id, std::int32_t tag) const
{
    constexpr std::int32_t c_nobody = 99;
    const AnimationController* first = mainAvatarAnimators.GetFirst(tag);
    return first ? static_cast<std::int32_t>(first->Get(id)) : c_nobody;
}

AnimationController* GMEntity::Anim_GetAnimator(std::int32_t partType, std::int32_t index) const
{
    return mainAvatarAnimators.Get(partType, index);
}

AnimationClip* GMEntity::Anim_GetAnimationClip(std::int32_t partType, const std::string& overrideClipName,
                                               std::int32_t index) const
{
    return Anim_GetAnimationClip(Anim_GetAnimator(partType, index), overrideClipName);
}

// Searches by the name of the base clip, not by that of the clip which replaces it. Null for a
// missing controller, one without overrides, or an empty name. The result points into the
// controller's own list, so it should be used at once and not kept.
static const ClipOverride* FindSlot(const AnimationController* controller, std::string_view name)
{
    const auto* slots = controller ? dynamic_cast<OverrideController*>(controller->controller()) : nullptr;
    if (!slots || name.empty())
        return nullptr;
    const auto found = std::ranges::find_if(slots->GetOverrides(), [&](const ClipOverride& slot)
                                            { return slot.base && slot.base->name() == name; });
    return found == slots->GetOverrides().end() ? nullptr : &*found;
}

// Null has two meanings: there is no such slot, or the slot has no clip yet.
AnimationClip* GMEntity::Anim_GetAnimationClip(const AnimationController* controller,
                                               const std::string& overrideClipName)
{
    const ClipOverride* slot = FindSlot(controller, overrideClipName);
    return slot ? slot->clip.get() : nullptr;
}

// The body's controller is the first one of part type 0. It is recognised by its address, so the
// answer changes when that part is replaced.
bool GMEntity::IsBodyController(const AnimationController& controller) const
{
    return &controller == Anim_GetAnimator(0, 0);
}

// During a transition from one state to another, `coming` selects the second and otherwise the
// first. The name is returned only if an override slot has the same one, since callers use it to
// find a clip; other controllers than the body's give an empty name.
std::string GMEntity::Anim_StateName(const AnimationController& controller, bool coming) const
{
    if (!IsBodyController(controller))
        return {};
    std::string name =
        coming && controller.IsInTransition() ? controller.GetNextState().name : controller.GetState().name;
    return FindSlot(&controller, name) ? name : std::string();
}

// Measured in lengths of the state, not in seconds.
float GMEntity::Anim_StateTime(const AnimationController& controller) const
{
    return IsBodyController(controller) ? static_cast<float>(controller.GetState().normalizedTime) : 0;
}

// Clip events

bool GMEntity::Anim_AddAnimationClipEvent(std::int32_t partType, const std::string& overrideClipName,
                                          float eventTimePct, const std::string& eventFunctionName,
                                          const std::string& eventName)
{
    SceneObject* model = ModelOf(partType, true);
    AnimationClip* clip = Anim_GetAnimationClip(partType, overrideClipName, 0);
    if (!model || !clip || !std::isfinite(eventTimePct))
        return false;
    // The clip is everyone's: another entity may have added the same event.
    const ClipEvent event{clip->length * eventTimePct, eventFunctionName, overrideClipName, false};
    // Times can be compared exactly, because equal clips and fractions give the same product.
    if (std::ranges::none_of(clip->events,
                             [&](const ClipEvent& there) {
                                 return there.time == event.time &&
                                        there.functionName == event.functionName && there.text == event.text;
                             }))
        clip->AddEvent(event);
    // Done even if the clip had the event, since the agent belongs to this entity's model. For
    // entity 12, part 0 and the name "hit", the text is "12_0_hit".
    EngineExtension::TryAddComponent<XAvatarAnimationMessageAgent>(*model)->AddEvent(
        overrideClipName, Format("{0}_{1}_{2}", m_entityId, partType, eventName));
    return true;
}

// Empties the list of the clip itself, so the events end for every entity that plays this clip,
// whoever added them.
void GMEntity::Anim_ClearAnimationClipEvent(std::int32_t partType, const std::string& overrideClipName)
{
    if (AnimationClip* clip = Anim_GetAnimationClip(partType, overrideClipName, 0))
        clip->events.clear();
}

// Doesn't create an agent; that happens in Anim_AddAnimationClipEvent. Null also when the part has
// no model.
XAvatarAnimationMessageAgent* GMEntity::Anim_GetMessageAgent(std::int32_t partType) const
{
    const SceneObject* model = ModelOf(partType, true);
    return model ? model->GetComponent<XAvatarAnimationMessageAgent>() : nullptr;
}

// The event is static and serves all entities, so listeners tell them apart by the id and the part
// type.
void GMEntity::Anim_CallAnimationClipEvent(std::int32_t partType, const std::string& arg)
{
    onAnimationClipEvent.Raise(m_entityId, partType, arg);
}
