#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"

#include <functional>

namespace VIrad::Fight::Util
{

/// The fight's time: it stands still while the fight is locked, slows down with the game, but never runs faster than a
/// watch. All deadlines of fights are in it.
struct FtTime
{
    static inline State<double> time;
    static inline State<float> deltaTime;
    static inline State<std::int64_t> frameCount;
};

/// Steps that run in the order in which they were added. They may add and remove steps while they run. No id is 0.
class FightCallUtil
{
public:
    using Step = std::function<void(float deltaTime, float time)>;

    /// A step that throws is removed when `safe` is set; else it goes on in the next frame.
    std::int32_t AddEvent(Step callFun, bool safe = true);
    /// Once, in the second frame from now.
    std::int32_t NextFrameCall(Step callFun);
    void Remove(std::int32_t id);
    void Update(float deltaTime, float time);

    std::size_t size() const { return m_count; }

private:
    struct FFramCall
    {
        std::int32_t id;
        bool safe;
        std::int64_t frame;            ///< in which it runs once; -1 for one that runs in each
        std::shared_ptr<Step> callFun; ///< null once it is removed
    };

    std::int32_t Add(Step callFun, bool safe, std::int64_t frame);

    std::vector<FFramCall> maplist; ///< ids rise
    std::size_t m_count = 0;        ///< without those that have left
    std::int32_t localIndex = 1;
    int m_running = 0;
};

inline State<FightCallUtil> FightFrameUtil;       ///< entities and effects
inline State<FightCallUtil> FightLateFrame;       ///< after the scripts' step
inline State<FightCallUtil> FightFixedUpdateUtil; ///< before each step of physics

/// Delayed and repeated calls, in fight time.
class FightDelayCall
{
public:
    /// 0 calls and fewer go on until `Delete`.
    static std::int32_t DelayCall(std::function<void()> callFun, float interval, std::int32_t loopNum = 1);
    static void Delete(std::int32_t id);
    static void Update(double time);

private:
    struct FtDelyCall
    {
        double callTime;
        float intervalTime;
        std::int32_t loopNum;
        std::function<void()> callFun;
    };

    static State<std::map<std::int32_t, FtDelyCall>> maplist;
    static State<std::int32_t> localIndex;
};

} // namespace VIrad::Fight::Util
