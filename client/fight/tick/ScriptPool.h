/*
 * Reuses effects: `Push` resets one and stores it, `Pop` hands out the oldest or makes a new one.
 * A timer runs while effects are stored and disposes of those left for over 40 s. It captures the
 * pool, so call `Dispose` before the pool goes away.
 */
#pragma once

#include "client/fight/tick/FightCallUtil.h"

namespace VIrad::Fight
{

/// Pool of effect scripts. They keep a fresh copy of their effect for a while, in case it is requested again.
template <class T>
class ScriptPool
{
public:
    Ref<T> Pop()
    {
        if (loops.empty())
            return New<T>();
        const Ref<T> taken = loops.front();
        loops.erase(loops.begin());
        taken->inPool = false;
        return taken;
    }
    void Push(T* effect)
    {
        constexpr float c_keptSeconds = 40, c_lookSeconds = 1;
        // Storing an effect twice would hand it to two users.
        if (!effect || effect->inPool)
            return;
        effect->disposeTime = static_cast<float>(Util::FtTime::time) + c_keptSeconds;
        effect->Dead();
        effect->Reset();
        effect->Renew();
        loops.emplace_back(effect);
        effect->inPool = true;
        if (checkId == 0)
            checkId = Util::FightDelayCall::DelayCall([this] { CheckDispose(); }, c_lookSeconds, 0);
    }
    void Dispose()
    {
        for (const Ref<T>& effect : std::exchange(loops, {}))
            effect->Dispose();
        StopLooking();
    }

private:
    void CheckDispose()
    {
        // Loops over a copy, because erasing from `loops` would invalidate the iteration.
        for (const Ref<T>& effect : std::vector(loops))
            if (Util::FtTime::time > effect->disposeTime)
            {
                std::erase(loops, effect);
                effect->Dispose();
            }
        if (loops.empty())
            StopLooking();
    }
    // Clearing the number lets the next `Push` start the timer again.
    void StopLooking() { Util::FightDelayCall::Delete(std::exchange(checkId, 0)); }

    std::vector<Ref<T>> loops; ///< oldest first
    std::int32_t checkId = 0;
};

} // namespace VIrad::Fight
