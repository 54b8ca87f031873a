#pragma once

#include "engine/rendering/renderers/SpriteRenderer.h"

namespace TinyGame
{

/// Leaves fading copies of a moving sprite behind it.
class SpriteGhostCreator : public Component
{
    REGISTERED(SpriteGhostCreator)

public:
    Ref<SpriteRenderer> targetSpriteRenderer;
    bool creating = false;
    float createInterval = 0.2f; ///< seconds
    float ghostLifetime = 0.33f;
    Color ghostColor = c_white;

    void SetSpriteRenderer(SpriteRenderer* renderer) { targetSpriteRenderer = renderer; }

protected:
    void OnCreate() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    struct Ghost
    {
        Ref<SceneObject> gameObject;
        Ref<SpriteRenderer> renderer;
        float duration;
        float counter; ///< seconds left
    };

    void MakeGhost();

    std::vector<Ghost> ghosts;
    float counter = 0; ///< since the last one
};

} // namespace TinyGame
