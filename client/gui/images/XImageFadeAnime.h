#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/MeshEffect.h"

/// Fades a graphic in or out by its shader, which only gets the start and end time.
class XImageFadeAnime : public MeshEffect
{
    REGISTERED(XImageFadeAnime)

public:
    using OnCompleteEvent = Event<>;

    float duration = 0.5f; ///< in seconds
    float delay = 0;       ///< before the fade, in seconds
    bool blendAlpha = false;
    /// Raised only by fades started with a completion call.
    Ref<OnCompleteEvent> onComplete = New<OnCompleteEvent>();

    // Starts a fade. False when the graphic does not support it.
    bool Play(bool fadeIn = true, bool WithCompleteCall = false);
    bool Play(float seconds, float wait = 0, bool fadeIn = true);
    bool PlayWithCompleleCallBack(float seconds, float wait = 0, bool fadeIn = true);

    /// Prepares the material. False when the graphic does not support fading.
    bool Vaildate();
    bool VaildateGraphic();
    bool VaildateMaterial();
    bool VaildateSprite();

    void ModifyMesh(GraphicMesh& mesh) override;

protected:
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Complete();

    Ref<Graphic> m_graphic; ///< by default the one on its object
    std::string matName = "FadeAnimeViaTexture";
    Ref<Material> matInstantiate; ///< copy for this graphic
    Ref<Sprite> sprite;
    std::int32_t timer_id = -1; ///< -1 when no fade is running
};
