/*
 * Keeps the animation controllers of a character's parts by part type and gives them orders such
 * as values and speeds. Missed orders wait in m_missed with their part type, time and state
 * machine; once that part has a ready controller, CatchUp carries out those that still apply and
 * drops the others. GetFirst, MachineOf and CatchUp go through Ready, for which a controller that
 * is disabled or not initialised counts as absent.
 */
#include "client/avatar/parts/PartControllers.h"

#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/XAvatarPart.h"
#include "engine/animation/AskedNames.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(PartAnimators, Counted)
{
    c.Field<&PartAnimators::animators>("animators", Marks::ReadWrite);
    c.Operation<&PartAnimators::Get>("Get");
}

const std::int32_t PartControllers::c_move = AskedNames::Own("move");

// Takes a snapshot: the order of the visit becomes the index for Get, and controllers that the
// model gains later are not in it.
Ref<PartAnimators> PartAnimators::Of(const SceneObject& model)
{
    auto found = New<PartAnimators>();
    ForEachShown<AnimationController>(model, [&](AnimationController& animator)
                                      { found->animators.emplace_back(&animator); });
    return found;
}

AnimationController* PartAnimators::Get(std::int32_t index) const
{
    return index >= 0 && static_cast<std::size_t>(index) < animators.size()
               ? animators[static_cast<std::size_t>(index)].get()
               : nullptr;
}

// Keeps one entry per type. A replacement stays at its position, and so keeps its rank in
// GetFirst, which calls through the controllers directly and therefore needs them not to be null.
void PartControllers::Set(std::int32_t partType, Ref<PartAnimators> controllers)
{
    const auto there = std::ranges::find(m_parts, partType, &Part::type);
    if (there == m_parts.end())
        m_parts.push_back({partType, std::move(controllers)});
    else
        there->controllers = std::move(controllers);
}

// Missed orders for the type stay, so the next model can still catch up with them.
void PartControllers::Remove(std::int32_t partType)
{
    std::erase_if(m_parts, [&](const Part& part) { return part.type == partType; });
}

PartAnimators* PartControllers::GetPart(std::int32_t partType) const
{
    const auto there = std::ranges::find(m_parts, partType, &Part::type);
    return there == m_parts.end() ? nullptr : there->controllers.get();
}

AnimationController* PartControllers::Get(std::int32_t partType, std::int32_t index) const
{
    const PartAnimators* part = GetPart(partType);
    return part ? part->Get(index) : nullptr;
}

// Tries only the controller at index 0 of each matching part, in list order. If that one is not
// ready, the next part has its turn, not the same part's second controller.
AnimationController* PartControllers::GetFirst(std::int32_t tag) const
{
    for (const Part& part : m_parts)
        if (XAvatar::IsTagged(part.type, tag))
            if (AnimationController* first = Ready(part.controllers->Get(0)))
                return first;
    return nullptr;
}

void PartControllers::Forget(std::int32_t tag, Matter matter, std::int32_t detail)
{
    std::erase_if(m_missed,
                  [&](const Missed& one)
                  {
                      // Motions go whatever their detail, while a value goes only if it is for the
                      // same parameter.
                      return one.matter == matter && (one.detail == detail || matter == Matter::Motion) &&
                             XAvatar::IsTagged(one.type, tag);
                  });
}

std::vector<std::int32_t> PartControllers::Awaited(const XAvatar* avatar, std::int32_t tag) const
{
    std::vector<std::int32_t> types;
    if (avatar)
        types = avatar->waitLoadParts().mList;
    // The body counts as awaited while it has no ready controller, even if the avatar does not
    // list it. The search avoids a second entry.
    if (!MachineOf(XAvatar::bodyType) && std::ranges::find(types, XAvatar::bodyType.stored()) == types.end())
        types.push_back(XAvatar::bodyType);
    std::erase_if(types, [&](std::int32_t type) { return !XAvatar::IsTagged(type, tag); });
    return types;
}

// Null means that no controller of the part can take orders yet; Awaited and CatchUp use it as
// that test.
Ref<const StateMachine> PartControllers::MachineOf(std::int32_t partType) const
{
    const PartAnimators* part = GetPart(partType);
    for (std::size_t i = 0; part && i < part->animators.size(); ++i)
        if (const AnimationController* controller = Ready(part->animators[i]))
            return controller->controller()->machine();
    return nullptr;
}

// CatchUp compares this with the number noted in an order, so that one given before the part was
// taken off does not reach its successor.
std::int32_t PartControllers::TakenOff(const XAvatar* avatar, std::int32_t partType)
{
    const XAvatarPart* part = avatar ? avatar->GetPart(partType) : nullptr;
    return part ? part->takenOff() : 0;
}

double PartControllers::Now()
{
    return Clock::gameTime();
}

/// Of a motion that ended long ago only the end is left.
static void SkipWhatHasPassed(AnimationController& controller, double seconds)
{
    constexpr double c_long = 5; // a body may take some time
    if (seconds < c_long)
        return;
    controller.Advance(0); // begins it
    // During a transition, the state being entered is the one that will remain.
    const StateInfo state = controller.IsInTransition() ? controller.GetNextState() : controller.GetState();
    // A motion of 2 seconds missed 8 seconds ago jumps to its end. One of 10 seconds still plays
    // from its start, and a loop is left running.
    if (!state.loop && state.length > 0 && seconds > state.length)
        controller.Play(state.nameHash, 0, 1.0);
}

void PartControllers::CatchUp(const XAvatar* avatar, std::int32_t partType)
{
    if (m_missed.empty() || !MachineOf(partType))
        return;
    std::vector<Missed> missed;
    for (Missed& one : m_missed)
        if (one.type == partType && one.takenOff == TakenOff(avatar, partType))
            missed.push_back(one);
    // Drops the outdated orders of this type as well, before any order is carried out.
    std::erase_if(m_missed, [&](const Missed& one) { return one.type == partType; });

    const Ref<PartAnimators> part = GetPart(partType);
    // Goes over a copy, so that the loop stays valid if an order changes the part's list.
    for (const Ref<AnimationController>& animator : std::vector(part->animators))
    {
        const double now = Now();
        double begun = now;
        for (const Missed& one : missed)
        {
            // Asked anew for each order, since the one before may have changed whether the
            // controller is ready.
            AnimationController* controller = Ready(animator);
            // The next model goes on as the last one, but for its clock, and it stands at first.
            const bool isKept = one.matter != Matter::Clock && one.detail != c_move;
            if (!controller || (isKept && controller->controller()->machine() == one.machine))
                continue;
            one.order(*controller);
            // The last motion carried out decides: with motions at 4 and 9 and the time now 12, 3
            // seconds have passed.
            if (one.matter == Matter::Motion)
                begun = one.time;
        }
        if (AnimationController* controller = begun < now ? Ready(animator) : nullptr)
            SkipWhatHasPassed(*controller, now - begun);
    }
}

void PartControllers::SetValue(const XAvatar* avatar, std::int32_t tag, std::int32_t parameter, double value,
                               float runSpeed)
{
    Tell(avatar, tag, Matter::Value, parameter,
         [=](AnimationController& controller) { SetValue(controller, parameter, value, runSpeed); });
}

void PartControllers::SetValue(AnimationController& controller, std::int32_t parameter, double value,
                               float runSpeed)
{
    const bool isMove = parameter == c_move && runSpeed != 1;
    const bool wasRunning = isMove && controller.Get(parameter) != 0;
    controller.Set(parameter, value);
    // Only starting and stopping change the speed: with a runSpeed of 1.5, move going from 0 to 1
    // sets 1.5, from 1 to 2 sets nothing, and back to 0 sets 1. The parameter is read back, so
    // what the controller holds counts, not what was asked.
    if (const bool isRunning = isMove && controller.Get(parameter) != 0; isRunning != wasRunning)
        controller.speed = isRunning ? runSpeed : 1;
}

void PartControllers::SetSpeed(const XAvatar* avatar, std::int32_t tag, float speed)
{
    // A speed that is not finite is ignored. Speeds share the detail 0, so Forget matches an
    // earlier one whatever its value.
    if (std::isfinite(speed))
        Tell(avatar, tag, Matter::Speed, 0,
             [speed](AnimationController& controller) { controller.speed = speed; });
}

void PartControllers::SetRunSpeed(float speed, std::int32_t tag) const
{
    const PartAnimators* body = GetPart(XAvatar::bodyType);
    // Each ready controller of the body sets the speed for the whole tag, so the last one decides;
    // without any, nothing changes.
    for (std::size_t i = 0; body && i < body->animators.size(); ++i)
        if (const AnimationController* controller = Ready(body->animators[i]))
            ForEach(tag, [now = controller->Get(c_move) != 0 ? speed : 1](AnimationController& one)
                    { one.speed = now; });
}

AnimationController* PartControllers::Ready(AnimationController* controller)
{
    // Binding is tried here on demand, and its success is checked below before the controller is
    // handed out.
    if (controller && !controller->initialised())
        controller->Rebind();
    return controller && controller->enabled() && controller->initialised() ? controller : nullptr;
}
