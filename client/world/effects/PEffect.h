#pragma once

#include "client/assets/HeldAsset.h"
#include "client/assets/ObjectLoad.h"
#include "client/core/CurveMotionData.h"
#include "client/world/entities/GMEntity.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/rendering/renderers/LineRenderer.h"
#include "engine/rendering/renderers/ParticleSystem.h"

namespace RirUdero
{

/// Effect of the shared world: sparks on a sword, a light under a character, a flying ball. The effect's object follows
/// an anchor and holds a copy of the effect's template. `PEffectManager` creates, updates and caches effects.
class PEffect : public Counted
{
    REGISTERED(PEffect)

public:
    enum class CurveType : std::int32_t
    {
        Normal = 0,
        D3 = 1
    };

    static State<std::int32_t> defaultBonePart; ///< body part whose bones are anchors

    // Lifetime

    float lifeTime = 0;    ///< seconds; 0 and less for no end
    float integerTime = 0; ///< seconds until its animation's "stateInt" becomes 1
    /// Time at which the cached effect is disposed of, in whole seconds; -1 for never.
    std::int32_t destroyTime = 0;
    bool isCullingVisible = false;
    std::int32_t layer = 0; ///< 0 puts it on the effects' layer

    void SetBaseData(std::int32_t id, std::int32_t entityid, const std::string& assetName, SceneObject* go);
    void Init();
    void Update(float deltaTime);
    void DelayDestroy(float time);
    void ReStart();
    /// Prepares the effect and its copy of the template for another use.
    void ReleaseCache();
    /// Returns the copy of the template.
    void Release();
    void Dispose();
    /// Creates an effect of the same kind, whose template stays loaded.
    Ref<PEffect> Successor() const;

    std::int32_t effectId() const { return m_effectId; }
    std::int32_t entityId() const { return m_entityId; }
    const std::string& assetName() const { return m_assetName; }
    SceneObject* gameObject() const { return m_gameObject; }
    Transform* transform() const { return m_gameObject ? m_gameObject->transform() : nullptr; }
    Transform* asset() const { return m_asset; } ///< copy of the template
    float stime() const { return static_cast<float>(m_started); }
    bool isEnd() const { return m_isEnd; }
    /// Entity that the effect belongs to; may be null.
    GMEntity* GetGMEntity() const;

    // Placement, in PEffectPlacement.cpp

    void SetBoneName(const std::string& boneName);
    void SetOwnerTarget(Transform* target);
    const std::string& boneName() const { return m_boneName; }
    Transform* ownerTarget() const { return m_ownerTarget; }
    // Offset, angles and size from the anchor: an entity, its bone or a transform. The first frame applies all of them;
    // from then on the effect keeps only to what `Location_SetConstraint` names, and its size.
    void Location_SetRTS(float x, float y, float z, float anglex, float angley, float anglez, float scalex,
                         float scaley, float scalez);
    /// Moves a visible effect only when `Location_SetConstraint` keeps its position.
    void Location_SetPosition(float x, float y, float z);
    void Location_SetAngle(float x, float y, float z);
    void Location_SetScale(float x, float y, float z);
    /// Chooses what the effect goes on taking from its anchor in each frame; nothing at first.
    void Location_SetConstraint(bool pos, bool rotation, bool scale);
    void Location_SetWorldSpace(bool world);
    void Location_SetSyncTargetVolumeRadius(float factor);
    void Localtion_SetTouchFloor(bool touch);
    void Location_Update_Position();
    void Location_Dirt() { m_place.isDirty = true; }

    // Template and quality, in PEffectAsset.cpp

    bool useSplitPrefab = false;                  ///< plainer templates exist for lower qualities
    std::int32_t effectQualityIdx = -1;           ///< -1 for the program's quality
    std::int32_t effectQualityCullingIndex = -1;  ///< row of the quality table; -1 for the entity's row
    std::int32_t effectQualityCullingQuality = 2; ///< quality while the entity is far away
    bool Loader_IsComplete() const { return m_asset; }
    void Loader_Release();
    void Quality_OnChange();
    void Quality_Release() { m_QualityCtrlObjects.clear(); }
    AnimationController* ParticleAnimation_GetAnimator();
    void ParticleAnimation_PlayAnimation(const std::string& animName, float delayDestroyTime);
    bool CheckComponentListVaild();
    void ParticleProperty_Play();
    void ParticleProperty_Stop(bool clear);
    void ParticleProperty_Pause();
    void AnimationProperty_Play();
    void AnimationProperty_Stop();
    void ParticleProperty_SetSimulationSpeed(const std::string& relative, float speed);
    void ParticleProperty_SetCilpAngel(const std::string& relative, float angel);
    void SetOutLine(bool enabled, float colorR, float colorG, float colorB);

    // Movement, in PEffectMotions.cpp

    bool isBoneEffect = false;                        ///< parts follow the bones that they are named after
    bool isFollowEffect = false;                      ///< flies along curves
    bool isLineEffect() const { return m_line.isOn; } ///< draws lines between two entities
    void Bone_Update_Position();
    void SetSportData(std::int32_t curveId);
    void SetFollowTarget(Vector3 targetPos);
    void Following_Update_Position(float time);
    void GetTargetEulerAngles(float tx, float ty, float tz, float& x, float& y, float& z) const;
    void SetLineRenderData(std::int32_t Enitiy1, std::int32_t Enitiy2, const std::string& BoneName1,
                           const std::string& BoneName2, float originalL, bool alpha);
    void Tween_SetSpeed(float sp);
    void Tween_SetStartPos(float x, float y, float z);

    /// Flight from the start position towards a point, in `seconds`.
    struct Flight
    {
        float seconds = 0;
        Vector3 step{0}; ///< movement in each frame when there is no target point
        CurveMotionData way;

        // State of one use
        float travelled = 0;
        bool isHideWhenNoTarget = false; ///< ends when there is no target point
    } flight;
    /// Movement towards the effect's entity.
    struct Glide
    {
        bool isOn = false;
        Vector3 start{0};
        float speed = 5;
        float progress = 0;
    } glide;
    /// Direction of the particles.
    struct Stream
    {
        bool isOn = false;
        bool isChanged = false;
        Vector3 speed{0};
    } stream;
    void ApplyStream();

private:
    struct PEffectObjectLayerInfo
    {
        Ref<SceneObject> gameObject;
        std::int32_t layer;
    };
    struct Placement
    {
        Vector3 offset{0};
        Vector3 angle{0}; ///< degrees
        Vector3 scale{1};
        // Components that go on following the anchor
        bool keepsPosition = false, keepsRotation = false, keepsScale = false;
        bool isWorldSpace = false;
        float volumeFactor = 0; ///< above 0: size relative to the entity's radius
        bool isDirty = false;
        bool isFirst = false;
        bool isOnFloor = false;
    };
    struct Line
    {
        bool isOn = false;
        std::int32_t startEntity = -1, targetEntity = -1;
        std::string startBone, targetBone;
        float restLength = 0;
        bool isFading = false; ///< fades with the line's length
        Ref<Transform> start, target;
        std::vector<Ref<LineRenderer>> lines;
    };

    Transform* Anchor(const GMEntity* owner) const;
    void Load();
    void OnLoaded(SceneObject* instance);
    std::int32_t QualityValue() const;
    std::string ChooseAsset();
    void FindQualityObjects();
    void DropAsset();
    /// Resets the state that all ends of a use have in common.
    void EndUse();
    void EndFlight();
    void FindBones();
    void UpdateLine();
    void UpdateGlide();
    template <class T>
    T* FindByPath(const std::string& relative) const;

    std::int32_t m_effectId = 0;
    std::int32_t m_entityId = 0;
    std::string m_boneName;
    std::string m_assetName;
    Ref<Transform> m_ownerTarget;
    bool m_isOwned = false; ///< by a transform, even if that has been destroyed
    Ref<SceneObject> m_gameObject;
    double m_started = 0;
    bool m_isNeedInteger = true;
    bool m_isEnd = false;
    Placement m_place;
    Line m_line;

    AssetManagement::ObjectLoad m_load{this};
    AssetManagement::HeldAsset<SceneObject> m_template; ///< held while the effect is cached
    Ref<Transform> m_asset;
    std::string m_chosen;          ///< name of the template
    std::int32_t m_chosenFor = -1; ///< quality that `m_chosen` was chosen for
    std::vector<PEffectObjectLayerInfo> m_QualityCtrlObjects;
    Ref<AnimationController> m_AnimatorParticle;
    std::vector<Ref<ParticleSystem>> m_particles;
    std::vector<Ref<ClipPlayer>> m_animations;
    bool m_hasComponents = false;
    bool m_isSpeedChanged = false;
    std::vector<std::pair<std::string, Ref<Transform>>> m_bones; ///< parts by bone name
    bool m_hasBones = false;
    Ref<MeshRendererOutline> m_outline;
};

} // namespace RirUdero

ENUMERATION(RirUdero::PEffect::CurveType)
