#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/MeshEffect.h"

/// Fades a graphic in or out. The shader does it alone, between two moments that it is given.
class XImageFadeAnime : public MeshEffect
{
    REGISTERED(XImageFadeAnime)

public:
    using OnCompleteEvent = Event<>;

    float duration = 0.5f; ///< seconds
    float delay = 0;       ///< seconds before it begins
    bool blendAlpha = false;
    Ref<OnCompleteEvent> onComplete = New<OnCompleteEvent>(); ///< only when asked for

    // False when the graphic cannot fade.
    bool Play(bool fadeIn = true, bool WithCompleteCall = false);
    bool Play(float seconds, float wait = 0, bool fadeIn = true);
    bool PlayWithCompleleCallBack(float seconds, float wait = 0, bool fadeIn = true);

    /// Whether the graphic can fade; gives it the material for that.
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

    Ref<Graphic> m_graphic; ///< its own unless set
    std::string matName = "FadeAnimeViaTexture";
    Ref<Material> matInstantiate; ///< a copy for this graphic alone
    Ref<Sprite> sprite;
    std::int32_t timer_id = -1; ///< until the fade is over; -1 for none
};
