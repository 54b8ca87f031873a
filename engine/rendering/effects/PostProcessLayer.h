#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/effects/PostEffectSettings.h"
#include "engine/rendering/effects/PostProcessResources.h"
#include "engine/rendering/textures/RenderTexture.h"

class Camera;

/// Input and output of an effect.
struct PostProcessContext
{
    Camera& camera;
    RenderTexture& source;
    RenderTexture* destination; ///< null for the screen
    PostProcessResources* resources;
};

/// Draws one effect; called once per rendered camera for which the effect is enabled.
using PostEffect = std::function<void(const PostEffectSettings& settings, PostProcessContext& context)>;

/// Applies the effects of the volumes to the camera on the same object.
class PostProcessLayer : public Component
{
    REGISTERED(PostProcessLayer)

public:
    int volumeMask = 1;
    Ref<PostProcessResources> resources;
    bool keepsAlpha = false; ///< keeps the alpha channel; otherwise images in textures become opaque

    /// Adds an effect, with the class of its settings. Effects are drawn in the order added, the built-in
    /// ones first.
    static void AddEffect(const Class& settings, PostEffect effect);

    /// Merges the settings of the volumes for the next image. Returns the number of enabled effects.
    std::size_t Prepare();
    void Render(std::size_t index, Camera& camera, RenderTexture& source, RenderTexture* destination);

private:
    struct Merged
    {
        Ref<PostEffectSettings> settings;
        const PostEffect* draw;
    };
    std::vector<Merged> m_merged; ///< one per effect, reused
    std::vector<std::size_t> m_enabled;
};
