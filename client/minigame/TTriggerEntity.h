#pragma once

#include "client/minigame/TActionEvent.h"
#include "client/minigame/TEntity.h"

namespace TinyGame
{

enum class TriggerMovePattern : std::int32_t
{
    None = 0,
    FollowPlayer = 1,
    AccrodingToVelocity = 2
};

/// Something on a block that the player meets. It can fly to the player, or move by itself.
class TTriggerEntity : public TEntity
{
    REGISTERED(TTriggerEntity)

public:
    bool attractable = false;
    TriggerMovePattern triggerMovePattern = TriggerMovePattern::None;
    Vector2 velocity{0};                   ///< units a second
    Vector2 relativeDistanceFromPlayer{1}; ///< where it follows
    float followPlayerDampingX = 1;        ///< fraction of the distance in each fixed step
    float followPlayerDampingY = 0;
    bool attracting = false;
    float attractBonusSmoothness = 2; ///< fraction of the distance per second, while ahead of the player
    Action<Collider2D*> onTrigger;    ///< for the level data

    // Each trigger fires once; each copy starts with these defaults.
    bool ready = true;
    bool triggered = false;
    bool triggeredAnime = false;

    virtual bool TryTrigger();
    /// Lets it fly to the player from now on.
    void DOAttract(float smoothness = 2);

    void Move_SetMovePattern(TriggerMovePattern pattern) { triggerMovePattern = pattern; }
    void Move_SetVelocity(Vector2 value) { velocity = value; }
    void Move_SetVelocityX(float x) { velocity.x = x; }
    void Move_SetVelocityY(float y) { velocity.y = y; }
    Vector3 GetCurrentPosition() const { return transform()->position(); }
    bool CanMove() const { return !attracting; }
    /// Lets it leave its block, so that it moves by itself alone.
    bool CheckParent();

protected:
    void OnCreate() override;
    void FixedUpdate() override;

    static bool IsPlayer(const Collider2D* collider);
    static bool IsRunning();
    /// Tells the scripts by the event of that kind.
    void Report(TPlayerActionType type, const std::string& text, float value = 0);
    /// The key, or else the object's name.
    const std::string& NameOr(const std::string& key) const { return key.empty() ? name() : key; }

private:
    void FlyToPlayer(float step);
};

/// Is collected.
class TBonusEntity : public TTriggerEntity
{
    REGISTERED(TBonusEntity)

public:
    static inline State<Action<std::string /*name*/>> onBonus;

    std::string key;
    float value = 1;

protected:
    void OnCreate() override;

private:
    void Collect(Collider2D* other);
};

/// Pushes the player on at each touch.
class TDashTrigger : public TTriggerEntity
{
    REGISTERED(TDashTrigger)

public:
    float duration = 0.8f;
    float force = 3;
    float damp = 0;

protected:
    void OnCreate() override;

private:
    void Push(Collider2D* other);
};

/// Stirs when the player comes near, and hurts once.
class TTrapEntity : public TTriggerEntity
{
    REGISTERED(TTrapEntity)

public:
    float triggerDistance = 1.5f;
    std::string key;
    float value = 0.25f;

protected:
    void OnCreate() override;
    void Start() override;

private:
    void OnUpdateDistanceFromBlockRootOrigin(float distance);
    void Idle();
    void Hit(Collider2D* other);
};

/// Is struck once in passing.
class TAttackableEntity : public TTriggerEntity
{
    REGISTERED(TAttackableEntity)

public:
    std::string key;
    float value = 1;

protected:
    void OnCreate() override;

private:
    void Strike(Collider2D* other);
};

} // namespace TinyGame

ENUMERATION(TinyGame::TriggerMovePattern)
