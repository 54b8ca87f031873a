#pragma once

#include "client/avatar/parts/XAvatar.h"
#include "engine/animation/AnimationController.h"

namespace RirUdero
{

/// The animation controllers of one part's model.
struct PartAnimators : Counted
{
    REGISTERED(PartAnimators)

public:
    std::vector<Ref<AnimationController>> animators;

    /// Null outside the list.
    AnimationController* Get(std::int32_t index) const;
    static Ref<PartAnimators> Of(const SceneObject& model);
};

/// The animation controllers of a character, by part. Tags select the parts whose own tag has no bit outside them, -1
/// all that have one.
class PartControllers
{
public:
    void Set(std::int32_t partType, Ref<PartAnimators> controllers);
    void Remove(std::int32_t partType);
    void Clear() { *this = {}; }
    bool empty() const { return m_parts.empty(); }

    PartAnimators* GetPart(std::int32_t partType) const;
    AnimationController* Get(std::int32_t partType, std::int32_t index) const;
    /// The first that can be driven.
    AnimationController* GetFirst(std::int32_t tag) const;

    /// Calls for each that can be driven, in the order in which the parts came. What is called may change the parts.
    template <class F>
    void ForEach(std::int32_t tag, F&& act) const
    {
        for (std::size_t i = 0; i < m_parts.size(); ++i)
        {
            if (!XAvatar::IsTagged(m_parts[i].type, tag))
                continue;
            const Ref<PartAnimators> part = m_parts[i].controllers;
            for (std::size_t j = 0; j < part->animators.size(); ++j)
                if (AnimationController* controller = Ready(part->animators[j]))
                    act(*controller);
        }
    }

    /// What an order is about.
    enum class Matter : std::uint8_t
    {
        Value,  ///< of the parameter that `detail` names
        Motion, ///< what it begins to play
        Speed,
        Clock
    };
    /// Gives the order to each that can be driven, and to the body and parts that are still to come once they are
    /// there. Of what they have missed about a matter, they hear the last.
    template <class F>
    void Tell(const XAvatar* avatar, std::int32_t tag, Matter matter, std::int32_t detail, F order)
    {
        Forget(tag, matter, detail);
        ForEach(tag, order);
        for (const std::int32_t type : Awaited(avatar, tag))
            m_missed.push_back({type, matter, detail, order, TakenOff(avatar, type), MachineOf(type), Now()});
    }
    /// The part's controllers hear what it has missed.
    void CatchUp(const XAvatar* avatar, std::int32_t partType);
    /// Parts that are still to come will not hear of that matter.
    void Forget(std::int32_t tag, Matter matter, std::int32_t detail);

    /// Who begins to run does so at that speed, and stands at 1.
    void SetValue(const XAvatar* avatar, std::int32_t tag, std::int32_t parameter, double value,
                  float runSpeed);
    static void SetValue(AnimationController& controller, std::int32_t parameter, double value,
                         float runSpeed);
    void SetSpeed(const XAvatar* avatar, std::int32_t tag, float speed);
    /// The tagged ones play at that speed while the body runs, else at 1.
    void SetRunSpeed(float speed, std::int32_t tag) const;

    static const std::int32_t c_move; ///< the parameter: 0 stands, all else runs

private:
    struct Part
    {
        std::int32_t type;
        Ref<PartAnimators> controllers;
    };

    struct Missed
    {
        std::int32_t type;
        Matter matter;
        std::int32_t detail;
        std::function<void(AnimationController&)> order;
        std::int32_t takenOff;           ///< for which of the part's models it was
        Ref<const StateMachine> machine; ///< to which it was given already; the next model's goes on with it
        double time;
    };

    std::vector<std::int32_t> Awaited(const XAvatar* avatar, std::int32_t tag) const;
    Ref<const StateMachine> MachineOf(std::int32_t partType) const;
    static std::int32_t TakenOff(const XAvatar* avatar, std::int32_t partType);
    static double Now();

    /// The controller if it can be driven, else null. Those of a hidden body can: they keep their state, and what they
    /// are told shows once the body does.
    static AnimationController* Ready(AnimationController* controller);

    std::vector<Part> m_parts;
    std::vector<Missed> m_missed;
};

} // namespace RirUdero
