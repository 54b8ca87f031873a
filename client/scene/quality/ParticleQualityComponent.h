#pragma once

#include "client/core/QualityManager.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Shows those of a scene's particles that suit the quality level. Their layers tell from which level on.
class ParticleQualityComponent : public Component
{
    REGISTERED(ParticleQualityComponent)

public:
    using QualityLevel = QualityManager::QualityLevel;

    // The layers' numbers, found at the first start. They rise in this order.
    static inline State<bool> initLayer = false;
    static inline State<std::int32_t> ParticleHighLayer;
    static inline State<std::int32_t> ParticleMidLayer;
    static inline State<std::int32_t> ParticleLowLayer;
    static inline State<std::int32_t> ParticleSHideLayer;
    static void InitLayers();

    bool async = true; ///< looks for the particles over several frames

    /// Switches one object by its layer; `Invalid` leaves it as it is.
    static void SetObjectQuality(QualityLevel level, SceneObject& object);
    /// Takes it in if it is on one of the layers.
    void AddChildNode(Transform& node);
    void FindAll(Ref<Transform> node);
    Ref<Routine> FindAllAsync(Ref<Transform> node);
    void OnGlobalQualityChange(std::int32_t last, std::int32_t cur);
    void UpdateQuality();

protected:
    void Start() override;
    void OnDestroy() override;

private:
    /// The last of those that wait, and then what is below it.
    void VisitNext(std::vector<Ref<Transform>>& waiting);

    std::vector<Ref<SceneObject>> m_List;
    QualityLevel m_QualityLevel = QualityLevel::None;
};
