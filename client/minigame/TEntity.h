#pragma once

#include "client/minigame/TinyGameManager.h"
#include "engine/animation/AnimationController.h"
#include "engine/lua/LuaState.h"
#include "engine/physics/BoxCollider2D.h"
#include "engine/physics/CapsuleCollider2D.h"
#include "engine/physics/ContactHandler2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/PlatformEffector2D.h"
#include "engine/rendering/renderers/SpriteRenderer.h"

namespace TinyGame
{
class TBlock;
class TBlockRoot;

/// The side on which an entity left the view.
enum class OutOfSightType : std::int32_t
{
    None = 0,
    Left = 1,
    Right = 2,
    Bottom = 3,
    Top = 4
};

/// Names that the entities share with their templates and controllers.
struct TEntityDefine
{
    REGISTERED_VALUE(TEntityDefine)

    static inline State<std::string> MODEL_ROOT_NAME{"ModelRoot"};

    // Keys of the player's velocity entries.
    static constexpr const char* KD_DASH_TRIGGER = "DashTrigger";
    static constexpr const char* KD_ANTIGRAVITY = "AntiGravity";
    static constexpr const char* KD_TINYGRAVITY = "TinyGravity";
    static constexpr const char* KD_JUMP = "Jump";

    // States and parameters of the controllers, as name hashes.
    static const int ANIME_HASH_IDLE_HOLD_0;
    static const int ANIME_HASH_IDLE_HOLD_1;
    static const int ANIME_HASH_JUMP;
    static const int ANIME_HASH_JUMP_INT_VALUE;
    static const int ANIME_HASH_JUMP_COUNT;
    static const int ANIME_HASH_JUMP_STATE;
    static const int ANIME_HASH_DASH_STATE;
    static const int ANIME_HASH_MOVE;
    static const int ANIME_HASH_DEAD_STATE;
    static const int ANIME_HASH_HURT_STATE;
    static const int ANIME_HASH_ATTACK_TRIGGER;
};

/// Base of everything on the blocks, and of the player: relays contacts, drives animation controllers together, and
/// notifies once when it has left the view.
class TEntity : public Component, public ContactHandler2D
{
    REGISTERED(TEntity)

public:
    Ref<BoxCollider2D> boxCollider2d;
    Ref<CapsuleCollider2D> capsuleCollider2d;
    Ref<PlatformEffector2D> platformEffector2D;
    Ref<SpriteRenderer> spriteRenderer;
    Ref<AnimationController> mainAnimator;
    std::vector<Ref<AnimationController>> subAnimators; ///< driven together with the main one

    Vector3 floorPoint{0};             ///< the player's last one
    std::int32_t lastFloorObject = -1; ///< id of the floor that the player's probes met last

    Vector3 modelRoot_localPosition{0}; ///< of the model root when it was found
    Vector3 modelRoot_localEulerAngles{0};
    Vector3 modelRoot_localScale{0};

    Action<Contact2D> onCollisionEnter2D;
    Action<Contact2D> onCollisionExit2D;
    Action<Contact2D> onCollisionStay2D;
    Action<Collider2D*> onTriggerEnter2D;
    Action<Collider2D*> onTriggerExit2D;
    Action<float /*distance*/> onUpdateDistanceFromPlayer; ///< each running fixed step, along x
    Action<std::int32_t /*side*/> onOutOfSight;
    Action<> onCallbackFromLua; ///< for the scripts to call
    Action<> onAnimationClipEvent;
    Action<> onFixedUpdateBegin; ///< once, in the first running fixed step
    Action<std::int32_t, LuaTable>
        onEntityEvent; ///< the scripts' handler of all entity events, on the player

    bool m_outOfSightTrigger = true;
    bool m_onFixedUpdateBeginTrigger = true;
    bool randomIdleAnimaNormalizedTime = true;
    Ref<TBlock> block; ///< that holds it
    bool simulatedX = true;
    bool simulatedY = true;
    OutOfSightType ExceptOutOfSightType = OutOfSightType::None;
    float OutOfSightOffset = 0.1f; ///< beyond the view's border, in shares of the view
    bool isOutOfSight = true;      ///< has not been in the view yet

    /// Half the height from which the floor is looked for; the ray begins that far above and goes a tenth further down.
    static inline State<float> RaycastHit2DDistance{100.0f};

    Transform* ModelRoot();
    float distanceFromPlayer() const; ///< -1 without a player
    TBlockRoot* blockRoot() const;
    bool simulated() const { return simulatedX && simulatedY; }
    void setSimulated(bool simulated) { simulatedX = simulatedY = simulated; }

    virtual void OnDestroyBlock(Transform* /*block*/) {}
    virtual void OnStateChange(GameState /*state*/, GameState /*oldState*/) {}

    virtual void ResetCheckOutOfSight();
    virtual bool OutOfSight();
    virtual bool OutOfSight(OutOfSightType& type);
    virtual bool OutOfSight(OutOfSightType except, OutOfSightType& type);
    virtual OutOfSightType GetCurrentOutOfSightType();
    virtual void OnOutOfSight(OutOfSightType outOfSightType);
    virtual void OnAnimationClipEvent() { onAnimationClipEvent.Raise(); }
    void OnFixedUpdateBegin();

    /// Passes an event to the scripts, through the player's callback.
    static void DispatchEntityEvent(std::int32_t eventType, const LuaTable& table);

    static bool IsVaild() { return TinyGameManager::instance.get() != nullptr; }
    static bool IsColliderVaild(const Collider2D* collider) { return collider && collider->sceneObject(); }
    /// The first floor below a point high above the entity, which may hang over it.
    RaycastHit2D GetCurrentFloorHit() const;
    Collider2D* GetCurrentFloorCollider() const { return GetCurrentFloorHit().collider; }

    void Animator_SetEnabled(bool enabled);
    void Animator_Play(int stateId, int layerIndex = -1, float normalizedTime = 0);
    void Animator_Play(const std::string& stateName, int layerIndex = -1, float normalizedTime = 0);
    void Animator_SetTrigger(int nameHash);
    void Animator_SetTrigger(const std::string& name) { Animator_SetTrigger(NameHash::Of(name)); }
    void Animator_SetInt(int nameHash, std::int32_t intValue);
    void Animator_SetInt(const std::string& name, std::int32_t value)
    {
        Animator_SetInt(NameHash::Of(name), value);
    }
    void Animator_SetFloat(int nameHash, float floatValue);
    void Animator_SetFloat(const std::string& name, float value)
    {
        Animator_SetFloat(NameHash::Of(name), value);
    }
    void Animator_SetSpeed(float value = 1);
    void Animator_AddSubAnimator(AnimationController* animator);
    void CheckAniamtor();
    /// Start position of an idle state: random, or 0.
    float IdleStart() const;

    void InitPlatformEffector2D();
    void ChangeColliderMask(const std::vector<std::string>& layers);

    void OnCollisionEnter2D(const Contact2D& contact) override { onCollisionEnter2D.Raise(contact); }
    void OnCollisionExit2D(const Contact2D& contact) override { onCollisionExit2D.Raise(contact); }
    void OnCollisionStay2D(const Contact2D& contact) override { onCollisionStay2D.Raise(contact); }
    void OnTriggerEnter2D(Collider2D& other) override { onTriggerEnter2D.Raise(&other); }
    void OnTriggerExit2D(Collider2D& other) override { onTriggerExit2D.Raise(&other); }

protected:
    void OnCreate() override;
    void FixedUpdate() override;

private:
    template <class F>
    void ForEachAnimator(F&& act);

    Ref<Transform> m_ModelRoot;
};

/// Parameters of an entity event.
struct EntityEventParams
{
    std::int32_t intValue = 0;
    float floatValue = 0;
    std::string stringValue;
    bool boolValue = false;
    Vector3 vec3Value{0}; ///< not for the scripts
    Ref<TEntity> entity;
    Ref<TBlock> block;

    REGISTERED_VALUE(EntityEventParams)

    /// Null while no scripts run.
    LuaTable ToLuaTable() const;
};

} // namespace TinyGame

ENUMERATION(TinyGame::OutOfSightType)
