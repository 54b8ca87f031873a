#pragma once

#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/SceneObject.h"

/// Owns an instance of a template, which shows while the timeline plays.
class CustomPrefabControlPlayable : public ClipBehaviour
{
    REGISTERED(CustomPrefabControlPlayable)

public:
    PostPlayback postPlayback = PostPlayback::Revert; ///< only `Inactive` lets it end with the timeline

    /// Null without a template.
    static Ref<Playable> Create(Graph& graph, SceneObject* prefab, Transform* parentTransform);
    SceneObject* Initialize(SceneObject* prefab, Transform* parentTransform);
    SceneObject* prefabInstance() const { return m_Instance; }
    void DestroyInstance() { ::Destroy(m_Instance.get()); }

    void OnPlay(Playable& self) override;
    void OnPause(Playable& self) override;
    void OnDestroy(Playable& self) override;

private:
    Ref<SceneObject> m_Instance;
};
