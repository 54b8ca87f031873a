/*
 * Runs the steps of a fight and its delayed calls, both of which may change their own list while
 * it is being worked through. Removed steps are only blanked and get swept out after the outermost
 * pass. Delayed calls are picked by id first and looked up again right before each one runs.
 */
#include "client/fight/tick/FightCallUtil.h"

#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"

using namespace VIrad::Fight::Util;

std::int32_t FightCallUtil::Add(Step callFun, bool safe, std::int64_t frame)
{
    if (!callFun)
        return 0;
    // Appending with a growing id keeps the list sorted, which the binary search in `Remove`
    // needs.
    maplist.push_back({++localIndex, safe, frame, std::make_shared<Step>(std::move(callFun))});
    ++m_count;
    return localIndex;
}

std::int32_t FightCallUtil::AddEvent(Step callFun, bool safe)
{
    return Add(std::move(callFun), safe, -1);
}

std::int32_t FightCallUtil::NextFrameCall(Step callFun)
{
    // Asked for in frame 10, it is due from frame 12 on.
    return Add(std::move(callFun), true, Clock::frameCount() + 2);
}

void FightCallUtil::Remove(std::int32_t id)
{
    const auto found = std::ranges::lower_bound(maplist, id, {}, &FFramCall::id);
    if (found == maplist.end() || found->id != id || !found->callFun)
        return;
    // Blanked, not erased, since `Update` may be walking the list by index.
    found->callFun = nullptr;
    --m_count;
}

void FightCallUtil::Update(float deltaTime, float time)
{
    ++m_running;
    // The size is read anew each time, so a step added by `AddEvent` during the pass still runs in
    // it.
    for (std::size_t i = 0; i < maplist.size(); ++i)
    {
        // An own reference keeps the function alive if it removes itself or if the list grows and
        // moves.
        const std::shared_ptr<Step> step = maplist[i].callFun;
        if (!step || maplist[i].frame > Clock::frameCount())
            continue;
        const std::int32_t id = maplist[i].id;
        const bool isOnce = maplist[i].frame >= 0, safe = maplist[i].safe;
        if (isOnce)
            Remove(id);
        try
        {
            (*step)(deltaTime, time);
        }
        catch (const std::exception& error)
        {
            if (safe)
                Remove(id);
            Log::Error(Format("[FightCallUtil]  Update -> invoke error{0}", error.what()));
        }
    }
    if (--m_running == 0)
        std::erase_if(maplist, [](const FFramCall& call) { return !call.callFun; });
}

State<std::map<std::int32_t, FightDelayCall::FtDelyCall>> FightDelayCall::maplist;
State<std::int32_t> FightDelayCall::localIndex{1};

std::int32_t FightDelayCall::DelayCall(std::function<void()> callFun, float interval, std::int32_t loopNum)
{
    constexpr float c_min = 0.1f;
    if (!callFun)
        return 0;
    // Zero, negative and NaN intervals become 0.1 seconds; a small positive one such as 0.05
    // stays.
    if (!(interval > 0))
        interval = c_min;
    maplist.emplace(++localIndex.stored(),
                    FtDelyCall{FtTime::time + interval, interval, loopNum, std::move(callFun)});
    return localIndex;
}

void FightDelayCall::Delete(std::int32_t id)
{
    maplist.erase(id);
}

void FightDelayCall::Update(double time)
{
    std::vector<std::int32_t> due;
    for (const auto& [id, call] : maplist)
        if (time >= call.callTime)
            due.push_back(id);
    for (const std::int32_t id : due)
    {
        const auto found = maplist.find(id);
        if (found == maplist.end())
            continue; // another one has ended it
        FtDelyCall& entry = found->second;
        const bool isLast = entry.loopNum == 1;
        // A 3 counts down 3, 2, 1 and ends with the third call; 0 stays 0 and is never the last.
        entry.loopNum = std::max(entry.loopNum - 1, 0);
        entry.callTime = time + entry.intervalTime;
        // Copied, because the call may delete its own entry.
        const std::function<void()> call = entry.callFun;
        if (!Log::Guard(call) || isLast)
            maplist.erase(id);
    }
}
