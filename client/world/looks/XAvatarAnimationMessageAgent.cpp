/*
 * Turns messages of animation clips into events of entities: eventMap translates a clip's argument
 * into a text with entity id, part and event name, and the entity found by that id receives the
 * event. A state behaviour beside it resets animator flags on entry.
 */
#include "client/world/looks/XAvatarAnimationMessageAgent.h"

#include "client/core/Split.h"
#include "client/core/XLogger.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/AskedNames.h"
#include "engine/objects/Register.h"

#include <charconv>

REGISTER(XAvatarAnimationMessageAgent, Component)
{
    using A = XAvatarAnimationMessageAgent;
    c.Field<&A::eventMap>("eventMap");
    c.Operation<&A::AddEvent>("AddEvent");
    c.Operation<&A::RemoveEvent>("RemoveEvent");
    c.Operation<&A::ClearEvent>("ClearEvent");
    c.Operation<&A::OnAnimationClipMessage>("OnAnimationClipMessage");
}

REGISTER(FightStandTT, StateBehaviour) {}

void XAvatarAnimationMessageAgent::OnAnimationClipMessage(const std::string& arg)
{
    const auto found = eventMap.find(arg);
    if (found == eventMap.end() || found->second.empty())
        return;
    // The text "12_3_hit" calls the event "hit" for part 3 of entity 12; pieces after the third
    // are ignored.
    const std::vector<std::string_view> pieces = Split(found->second, '_');
    std::int32_t id = 0, part = 0;
    const auto read = [](std::string_view text, std::int32_t& number)
    { return std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc(); };
    if (pieces.size() < 3 || !read(pieces[0], id) || !read(pieces[1], part))
        return XLogger::WARNING_Format("{0}: no event \"{1}\"", name(), found->second);
    // An id without an entity is dropped silently, unlike malformed text, which gets the warning
    // above.
    if (RirUdero::GMEntity* entity = RirUdero::GMEntityManager::GetEntity(id))
        entity->Anim_CallAnimationClipEvent(part, std::string(pieces[2]));
}

void FightStandTT::OnEnter(AnimationController& controller, int)
{
    // The names are resolved once, on the first entry, and shared by all instances.
    static const int s_flags[] = {AskedNames::Own("cross"), AskedNames::Own("next"),
                                  AskedNames::Own("continue"), AskedNames::Own("isRevive")};
    for (const int flag : s_flags)
        controller.Set(flag, 0);
}
