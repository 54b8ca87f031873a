#pragma once

#include "client/assets/ObjectLoad.h"
#include "client/fight/tick/MPObject.h"
#include "client/fight/tick/ScriptPool.h"

namespace VIrad::Fight
{

/// An effect that scripts place: an object of its own, with a copy of the effect's template below it as soon as that is
/// there.
class EffectLoader : public Mapfting::MPObject
{
    REGISTERED(EffectLoader)

public:
    ~EffectLoader() override;

    /// Shows the effect below the parent, where that stands. What it has already, it keeps.
    void LoadRes(const std::string& path, Transform* parent);
    void Live(bool) override {}
    /// Puts it away with what it shows.
    void Dead() override;
    void Dispose() override;
    virtual void Reset() {}
    /// Replaces what it shows by a fresh copy, for the next owner.
    void Renew();

protected:
    void Park(Transform* parent);
    /// Called when the template's copy is in place.
    virtual void OnLoadDone() {}
    /// Pool for the kind of owner.
    virtual const char* GetPoolName() const;
    SceneObject* effect() const { return m_effect; }

    std::int32_t m_belongType = -1;

private:
    void RcoverEffectObj();
    void PutIn(SceneObject& effect);

    std::string curpath;
    Ref<SceneObject> m_effect;
    const char* m_pool = nullptr; ///< that it came from
    AssetManagement::ObjectLoad m_load{this};
};

/// Effect whose detail follows the quality level and the kind of owner.
class EffectQuality : public EffectLoader
{
    REGISTERED(EffectQuality)

public:
    /// Level of detail for that kind of owner at a quality level.
    static std::int32_t GetShowLevel(std::int32_t beType, std::int32_t curQuleve);

    void FreshQuality();
    std::int32_t belongType() const { return m_belongType; }
    void setBelongType(std::int32_t type) { m_belongType = type; }

protected:
    void OnLoadDone() override { FreshQuality(); }
};

/// Single effect. Notifies scripts when it is in place, but never inside the call that requests it.
class AloneEffect : public EffectQuality
{
    REGISTERED(AloneEffect)

public:
    // Kept by the pool of scripts.
    bool inPool = false;
    float disposeTime = 0;

    Action<> loadFunLua;
    std::int32_t id = 0;

    void Reset() override;

protected:
    void OnLoadDone() override;

private:
    std::int32_t frameNum = 0; ///< of the call that is due
};

/// Flies along a curve to a target, which may move, or to a point.
class BezierFlyEffect : public AloneEffect
{
    REGISTERED(BezierFlyEffect)

public:
    float speed = 0;
    float accelerat = 0;
    bool lookAtDir = false;
    std::int32_t totalCorners = 30; ///< places along the curve

    /// Control points of the curve: positions behind the start, and offsets from the middle of the path.
    void SetBezierOffsetPos(std::vector<Vector3> startOff, std::vector<Vector3> centerOff);
    void SetBezierCorner(Vector3 start, Transform* end);
    void SetBezierCorner2(Vector3 startPos, Vector3 endPos);
    void TargetDisappear() { endTans = nullptr; }
    /// 1 follows the target, 2 flies to where it was.
    void SwithLogin(std::int32_t logtype);
    /// True once it has arrived.
    bool UpdateBz(float deltaTime, float time);
    void ResetMove();
    void Reset() override;

private:
    void Rebuild();
    bool Fly(float deltaTime);

    std::int32_t logicType = 0;
    Vector3 startPoint{0}, endPoint{0};
    Ref<Transform> endTans;
    std::vector<Vector3> startOffset, centerOffset;
    std::vector<Vector3> corners;
    std::size_t curIndex = 0; ///< the place that it flies to now
    std::size_t length = 0;   ///< places when that was counted
};

/// Effects of one owner, by id.
class MoreEffect : public Counted
{
    REGISTERED(MoreEffect)

public:
    Action<std::int32_t /*id*/> loadFunLua; ///< one of them is there
    std::int32_t belongType = -1;

    std::int32_t LoadRes(const std::string& path, Transform* parent);
    void ReleaseRes(std::int32_t id);
    AloneEffect* GetRes(std::int32_t id) const;
    void SetParent(std::int32_t id, Transform* parent);
    void SetActive(std::int32_t id, bool visible);
    void Reset();
    void Dead();
    void Dispose();

private:
    std::map<std::int32_t, Ref<AloneEffect>> totalRes;
    std::int32_t m_id = 0; ///< given last
};

/// A buff that an entity shows.
class BaseBuff : public EffectQuality
{
    REGISTERED(BaseBuff)

public:
    void Live(bool lanuchUpdate) override;
    void Dead() override;

protected:
    const char* GetPoolName() const override;
};

/// Scripts of effects that ended a short while ago.
struct FtEffectScriptPools
{
    static State<ScriptPool<AloneEffect>> alonePool;
    static State<ScriptPool<BezierFlyEffect>> flyPool;
};

} // namespace VIrad::Fight
