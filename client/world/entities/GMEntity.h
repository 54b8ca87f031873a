#pragma once

#include "client/scene/world/LocalPlayer.h"
#include "client/world/entities/GMEntityHost.h"
#include "client/world/entities/XCullingGroup.h"
#include "client/world/state/Animating.h"
#include "client/world/state/Appearance.h"
#include "client/world/state/ClipLoads.h"
#include "client/world/state/EntityLooks.h"
#include "client/world/state/EntityMovement.h"
#include "client/world/state/HeadLook.h"
#include "client/world/state/Presence.h"
#include "engine/objects/State.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"

class SpringManager;
class XAvatarAnimationMessageAgent;
class XProjBornEntity;

namespace RirUdero
{
/// A direction too short to turn to.
inline bool IsNone(Vector3 direction)
{
    return glm::dot(direction, direction) < 1e-10f;
}
/// Somewhere in the world: finite, and not absurdly far away.
inline bool IsPlace(Vector3 point)
{
    constexpr float c_far = 1e7f;
    return std::abs(point.x) < c_far && std::abs(point.y) < c_far && std::abs(point.z) < c_far;
}

class EntityTargetDraw;
class XAvatar;
class XAvatarPart;

/// Anything that the scripts place in the shared world: a player, a monster, a thing. `GMEntityManager` makes and finds
/// it by its number, its movement has the operations that begin with Move, its body those with Skin, Anim and Utility.
//
// Each family of members has a source file in the room of its task, and a record in `state/` of what it is doing, which
// `Release` begins anew. What is declared here stays with an entity that is put away.
class GMEntity : public Counted,
                 public XCullingGroup::ICulling,
                 public LocalPlayer,
                 public Presence,
                 public Appearance,
                 public Animating,
                 public ClipLoads,
                 public HeadLook
{
    REGISTERED(GMEntity)

public:
    static inline State<std::int32_t> playerType{1};
    static inline State<std::int32_t> AutoTaskRobotType{80000};
    /// `isVisible` is 0 or 1.
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*cause*/, std::int32_t /*isVisible*/>>
        onVisibleEvent;

    // entities/GMEntity.cpp: its life, its place, whether it is shown.

    std::string entityName;
    float moveSpeed = 0; ///< units a second; it stays where it is until this is set
    EntityMovement movement{*this};

    GMEntity();

    void SetBaseData(std::int32_t eid, std::int32_t etype, SceneObject* go);
    void WaitCreate();
    void Update(float deltaTime);
    void LateUpdate(float deltaTime);
    /// What it does ends; it keeps its name, its speed and its looks.
    void Release();
    /// Its object ends too.
    void Dispose();
    /// Shows whoever looks for a fault where it stands and looks, how big it is and how near it hears the player.
    void OnDrawDebug() const;

    std::int32_t entityId() const { return m_entityId; } ///< -1 for one that is not in use
    /// Kind of being, as the scripts number them. 1 is a player (`playerType`).
    std::int32_t entityType() const { return m_entityType; }
    SceneObject* gameObject() const { return m_gameObject; }
    Transform* transform() const override { return m_gameObject ? m_gameObject->transform() : nullptr; }
    float releaseTime() const { return m_releaseTime; } ///< real time
    bool isLateUpdateEnabled() const { return movement.moveMode() == MoveMode::SPECIAL_ATTACHTARGET; }
    /// Listeners may end it, or put it away.
    bool isInUse() const { return m_entityId != -1 && m_gameObject; }
    bool IsPlayer() const { return m_entityType == playerType; }
    bool IsAutoTaskRobot() const { return m_entityType == AutoTaskRobotType; }
    bool IsLocalPlayer() const;
    std::string ToString() const;

    /// Reasons to hide it, as bits; 0 shows it.
    std::int32_t visibleTag() const { return m_visibleTag; }
    /// Adds a reason to hide the entity, or takes it back with true. It shows while there is none. Scripts may use any bit
    /// of `EntityVisibleTag` that the program does not.
    void SetVisible(std::int32_t tag, bool value);
    void SetVisible(EntityVisibleTag tag, bool value) { SetVisible(static_cast<std::int32_t>(tag), value); }
    /// Whether nothing hides it; for a tag above 0, whether that reason does not.
    bool IsVisible(std::int32_t tag) const;
    bool IsVisible(EntityVisibleTag tag) const { return IsVisible(static_cast<std::int32_t>(tag)); }

    /// Position relative to its parent, as x, y and z.
    float GetPosition(float& y, float& z) const;
    float GetScale(float& y, float& z) const;
    /// Rotation in degrees, as x, y and z. y is where it faces: 0 along z, 90 along x.
    float GetEulerAngles(float& y, float& z) const;
    void SetScale(float x, float y, float z);
    /// Turns the entity at once, in degrees. Values that are not finite are ignored, here and below.
    void SetEulerAngles(float x, float y, float z);
    /// Moves the entity at once, without a way or a report to the server.
    void SetPosition(float x, float y, float z);
    void SetPosition(Vector3 position) { SetPosition(position.x, position.y, position.z); }
    /// On the floor, if there is one within that length.
    void SetPosition(float x, float y, float z, float flen);
    void SetPosition2D(float x, float z, float y);
    void SetLocalPosition();
    /// 1 forward, 2 right, 3 up, 4 where the stick points.
    float GetVector(std::int32_t type, float& y, float& z) const;
    /// Angles at which the entity would face that point.
    float GetTargetEulerAngles(float tx, float ty, float tz, float& y, float& z) const;
    Vector3 localPosition() const { return m_gameObject ? transform()->localPosition() : c_zero; }
    // As the scene knows it.
    int cguid() const override { return m_entityId; }
    Vector3 position() const override { return worldPosition(); }
    void ShowAvatar(bool visible) override;

    Vector3 worldPosition() const { return m_gameObject ? transform()->position() : c_zero; }

    /// Radius that others keep away from it; that of its body unless it was set.
    float volumeRadius() const;
    void setVolumeRadius(float radius) { m_VolumeRadius = radius; }

    // Each made at its first use.
    GMEntityHost* entityHost();
    EntityTargetDraw* entityTargetDraw();
    CharacterController* moveCharacterController();

    // presence/GMEntityCulling.cpp

    bool cullingVisible() const { return m_cullingVisible; }
    std::int32_t cullingLod() const { return m_cullingLod; }
    XCullingGroup* cullingGroup() const override { return m_cullingGroup; }
    void setCullingGroup(XCullingGroup* group) override { m_cullingGroup = group; }
    void OnXCullingVisible(bool visible) override;
    void OnXCullingDistance(std::int32_t lod, std::int32_t lodMax) override;
    void CullGroup_Update(float deltaTime);

    // presence/GMEntityHotRadiusComponet.cpp: hears when the local player comes near.

    static inline State<std::int32_t> hotRadiusMaxCount{3};
    const std::vector<float>& hotRadius() const { return m_hotRadius; }
    /// Has `GMEntityManager.entityHotRadiusComponet` tell when the local player comes that near; indices go from 0 on.
    void HotRadius_SetRadius(std::int32_t idx, float radius);
    void Utility_SyncHotRadiusByPart(std::int32_t partType, std::int32_t hotIdx, bool isMainAvatar);

    // presence/GMEntityZoneComponet.cpp: areas that it enters and leaves.

    static inline State<
        Action<std::int32_t /*id*/, bool /*isInside*/, std::string /*name*/, std::int32_t /*type*/>>
        onZoneAreaEvent;
    /// Has `onZoneAreaEvent` tell which areas the entity enters and leaves.
    void Zone_SetAreaActived(bool active);
    void Zone_SetAreaActived2(bool active);
    bool Zone_IsContainsType(std::int32_t type) const;
    bool Zone_IsContainsName(const std::string& name) const;
    void Zone_OnZoneArea(bool enter, const std::string& name, std::int32_t type);
    void Zone_Release();

    // looks/GMEntitySkin.cpp: its body, which an avatar below it puts together.

    /// It has come into view and has a body that can be dressed. Nothing that dresses it has an effect before.
    static inline State<Action<std::int32_t /*id*/>> onCreateEvent;
    static inline State<Action<std::int32_t /*id*/>> onDestroyEvent;
    /// `isMain` if it is the main avatar's.
    static inline State<
        Action<std::int32_t /*id*/, std::int32_t /*partType*/, bool /*isThere*/, bool /*isMain*/>>
        onPartChangeEvent;
    /// The same for a part's bone effect.
    static inline State<
        Action<std::int32_t /*id*/, std::int32_t /*partType*/, bool /*isThere*/, bool /*isMain*/>>
        onPartParticleChangeEvent;
    Transform* skinNode() const { return m_skinNode; }
    /// The body with its parts. Null until `onCreateEvent`.
    XAvatar* mainAvatar() const;
    /// The place for a second avatar, which nobody fills.
    XAvatar* sparedAvatar() const { return nullptr; }
    CapsuleCollider* skinCapsuleCollider() const { return m_skinCapsuleCollider; }
    Component* collider() const; ///< by which it is picked
    bool skinInitialized() const override { return m_skinInitialized; }
    /// When it came into view without a body.
    std::int64_t skinInitFrameCount() const { return m_skinInitFrameCount; }
    /// Gives the entity its body at once, in place of waiting for its turn.
    void Skin_CreateAvatar(bool isMain);
    using PartName = std::optional<std::string>;
    /// From `onCreateEvent` on. Null for a name leaves what there is, an empty one takes it off. All but the first are
    /// skins of a body.
    void Skin_SetAvatarPart(std::uint8_t partType, PartName skl, PartName body, PartName face, PartName hair,
                            PartName hand, PartName leg, PartName armor, std::uint8_t parentType,
                            PartName parentBoneName, bool isMain);
    /// Whether that collider is the entity's.
    bool Skin_IsCollider(const Collider& collider) const;
    void Skin_Release();

    // looks/GMEntityAnimation.cpp: drives the controllers of its parts. A mask of tags says which; -1 are all. Those
    // that are still to come do it once they are there.

    static inline State<std::int32_t> s_run_tag{1}; ///< of the last run of any entity
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*partType*/, std::string /*name*/>>
        onAnimationClipEvent;
    // Noted for the scripts.
    float runAnimationSpeed() const { return m_runAnimationSpeed; }
    void setRunAnimationSpeed(float speed);
    /// The standing animation. `tag` is a mask of parts, as in `XAvatar.typeToTag`: 1 the body, 2 the mount, -1 all.
    void Anim_PlayStand(std::int32_t tag);
    /// The running animation, for the parts of that mask.
    void Anim_PlayRun(std::int32_t tag) { Anim_PlayMove(1, tag); }
    void Anim_PlayMove(std::int32_t move, std::int32_t tag);
    void Anim_PlayWalk(std::int32_t tag);
    /// The body runs while it moves, whatever scripts told it before.
    void Anim_FollowMovement();
    void Anim_StandRunBlendIndex(std::int32_t stand, std::int32_t run);
    void Anim_SetValue(std::int32_t parameter, double value, std::int32_t tag);
    /// These load the clip of the state that they lead to, if its slot is empty, and then do it again.
    void Anim_SetTrigger(std::int32_t id, std::int32_t tag);
    void Anim_SetTriggerInteger(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                                std::int32_t tag, const std::string& checkClipExist);
    /// Plays the state of that name, for the parts of that mask.
    void Anim_PlayAnim(const std::string& name, std::int32_t tag);
    std::int32_t Anim_GetInteger(std::int32_t id, std::int32_t tag) const;
    /// Speed of all animations of those parts; 1 is normal.
    void Anim_SetSpeed(float speed, std::int32_t tag);
    void Anim_SetUpdateMode(std::int32_t mode, std::int32_t tag);
    void Anim_SetAnimUpdate(float value, std::int32_t tag, float time);
    /// The animation controller of a part. The body's part type is 0.
    AnimationController* Anim_GetAnimator(std::int32_t partType, std::int32_t index) const;
    AnimationClip* Anim_GetAnimationClip(std::int32_t partType, const std::string& overrideClipName,
                                         std::int32_t index) const;
    static AnimationClip* Anim_GetAnimationClip(const AnimationController* controller,
                                                const std::string& overrideClipName);
    bool Anim_AddAnimationClipEvent(std::int32_t partType, const std::string& overrideClipName,
                                    float eventTimePct, const std::string& eventFunctionName,
                                    const std::string& eventName);
    void Anim_ClearAnimationClipEvent(std::int32_t partType, const std::string& overrideClipName);
    XAvatarAnimationMessageAgent* Anim_GetMessageAgent(std::int32_t partType) const;
    void Anim_CallAnimationClipEvent(std::int32_t partType, const std::string& arg);

    // looks/GMEntityClips.cpp: loads the clips that the controllers lack.

    /// Loads a clip into a slot of the controller, one after the other, and then calls back.
    void Anim_LoadAnimationClipQueueAdd(AnimationController* animator, const std::string& clipName,
                                        const std::string& assetName, bool isNew, Action<> action,
                                        bool isCache, bool isNotClearLoad);
    Ref<Routine> LoadAnimatonClip(Ref<AnimationController> animator, std::string clipName,
                                  std::string assetName, Action<> action, bool isQueue, bool isCache);
    std::string Anim_GetAnimatorNameType(std::int32_t partType) const;
    static std::string Anim_GetAnimatorNameType(const AnimationController* controller);

    // looks/GMEntityBake.cpp: records an animation, to be shown at any of its moments.

    void Anim_Set(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                  Action<float> recorderDone, std::int32_t tag, const std::string& checkClipExist);
    void Anim_Play();
    void Anim_Stop();
    void Anim_SetUpdateTime(float value);
    void Anim_Reset();

    // looks/GMEntityQuality.cpp and GMEntityMaterials.cpp: how much of it is shown.

    EntityLooks looks; ///< each change is followed by the step that applies it
    /// Kinds of adornment that are shown, in the order of their importance.
    void Skin_SetDecorateQuality(std::int32_t type1, std::int32_t type2, std::int32_t type3, bool isUpdate);
    void Skin_UpdateAvatarQuality();
    void Skin_UpdateAvatarCulling();
    void Skin_UpdateEffectQuality();
    void Skin_UpdateShadowQuality();
    void Skin_UpdateAnimatorQuality();
    void Skin_UpdateSpringBoneQuality();
    void Skin_UpdateFurMaterialQuality();
    void Skin_UpdateHairMaterialQuality();
    void Skin_SetOutLine(bool enabled, float colorR, float colorG, float colorB);
    MeshRendererOutline* mMeshRendererOutline() const;
    SpringManager* springManager() const;

    // looks/GMEntityHeadLook.cpp: looks at the player who is near; rides on another's mount.

    std::string doubleMountBoneName = "zuoqidian1";
    std::int32_t constraintPartType = 3;
    bool isUseHeadLook() const { return m_isUseHeadLook; }
    void setIsUseHeadLook(bool use);
    XAvatarHeadLook* headLookCompelte() const;
    /// Takes the second seat on the mount of that entity. False when it has none.
    bool try_on_doubleMountEnter(std::int32_t eid);
    /// Leaves the second seat.
    void set_doubleMountExit();

    // looks/GMEntityTween.cpp

    /// `time` is no time, but how quickly it turns this once, in place of `rotactionSpeed`. With 0 it turns at once.
    void Tween_FaceToTarget(Transform* ts, float time, bool isAxisY);
    void Tween_FaceToTarget(Vector3 tpos, float time, bool isAxisY);
    /// As `Tween_FaceToTarget`, also in what `time` means.
    void Tween_FaceToEntity(std::int32_t entityId, float time, bool isAxisY);
    void Tween_SetAngle(float anglex, float angley, float anglez, float time);
    /// Grows or shrinks to that scale within so many seconds.
    void Tween_SetScale(float x, float y, float z, float time, Ease ease);
    void Tween_Release();
    /// Distance to another entity.
    float Utility_Distance(std::int32_t entityId) const;

    // looks/GMEntityParts.cpp. A part of -1 is the body.

    /// A part of the body, such as a weapon, by the types that stand in `XAvatar`; -1 is the body itself. Null without one.
    XAvatarPart* Utility_GetPartByType(std::int32_t partType, bool isMainAvatar) const;
    /// The part's model; none until it is loaded.
    SceneObject* ModelOf(std::int32_t partType, bool isMain) const;
    /// A bone of that part, to hang something on. Null until the part is loaded.
    Transform* Utility_GetBoneByPart(std::int32_t partType, const std::string& boneName,
                                     bool isMainAvatar) const;
    Transform* Utility_GetBoneByPartEx(std::int32_t partType, const std::string& boneName,
                                       const std::string& fallBackBoneName, bool isMainAvatar) const;
    /// Has the part's size decide where the entity can be touched.
    void Utility_SyncColliderByPart(std::int32_t partType, bool isMainAvatar);
    float Utility_GetMainSkinRadius() const;

private:
    template <class... Records>
    void Renew()
    {
        (static_cast<void>(static_cast<Records&>(*this) = {}), ...);
    }

    void Skin_Update();
    void Skin_SetVisible(bool visible);
    void Skin_CreateCollider();
    void Skin_InitCollider(const Transform& model);
    void Skin_OnMainAvatarPartComplete(XAvatarPart* part);
    void Skin_OnMainAvatarPartUninstall(XAvatarPart* part);
    void Skin_OnPartParticle(XAvatarPart* part, bool isAttach);
    void BronEntityAddCast(std::int32_t instanceId);

    void Anim_InitPartAnimator(XAvatarPart& part);
    void Anim_UnInitPartAnimator(std::int32_t partType);
    void Anim_UpdateAnimState();
    /// Does the step and has a clip loaded that it lacks, after which it is done again.
    void Anim_Start(AnimationController& controller, const Action<AnimationController*>& step,
                    bool isChecked);
    bool IsBodyController(const AnimationController& controller) const;
    /// Of the body alone: what plays, or with `coming` what it changes to. Empty without a slot of that name.
    std::string Anim_StateName(const AnimationController& controller, bool coming) const;
    float Anim_StateTime(const AnimationController& controller) const;
    Ref<Routine> Anim_AdvanceLater(Ref<AnimationController> controller, float value, float time);
    void Anim_Release();

    void Anim_CheckAnimationClipIsNullEx(AnimationController& controller, Action<> retry,
                                         std::string lastName, float lastTime);
    Ref<Routine> Anim_CheckClip(Ref<AnimationController> controller, Action<> retry, std::string lastName,
                                float lastTime);
    void Anim_LoadMissing(AnimationController& controller, const std::string& clipName, Action<> retry,
                          const std::string& lastName, float lastTime);
    Ref<Routine> Anim_RunQueue();
    static void Uninstall_CacheLoadClips(Clips& list);

    template <class F>
    void ForBaked(F&& act) const;
    void Anim_Bake();
    Ref<Routine> Anim_Record(Ref<AnimationController> controller);

    void Skin_UpdateDecorateQuality(std::int32_t updateTypeId);
    void Skin_OnXCullingDistance(std::int32_t lod, std::int32_t lodBefore);

    void HeadLook_InitController(XAvatarPart& part);
    void HeadLook_Update();
    void HeadLook_Clear();
    void Face(Quaternion rotation, float time);

    void Init();
    void OnVisible(bool visible, std::int32_t changeTag);
    void DropTargetDraw(); ///< displays/EntityTargetDraw.cpp

    void CullGroup_Init();
    void HotRadius_Update();
    void HotRadius_Release();

    Ref<SceneObject> m_gameObject;
    float m_releaseTime = 0;
    Ref<GMEntityHost> m_EntityHost;
    Ref<CharacterController> m_Move_CharacterController;
    Ref<Tween> m_scaleTween;
    Ref<EntityTargetDraw> m_EntityTargetDraw;
    Ref<XCullingGroup> m_cullingGroup;
    Ref<Transform> m_skinNode;
    Ref<XAvatar> m_mainAvatar;
    Ref<SpringManager> m_springManager; ///< of its body
    Ref<CapsuleCollider> m_skinCapsuleCollider;
};

} // namespace RirUdero
