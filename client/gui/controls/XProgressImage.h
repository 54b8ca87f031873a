#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// Progress bar image that grows from the left with its fill amount. The borders of its sliced sprite keep their
/// size.
class XProgressImage : public XImage
{
    REGISTERED(XProgressImage)

public:
    std::vector<Ref<Sprite>> spriteAssets;

    /// Shows a sprite of `spriteAssets` by its name with ".png"; any other one is loaded.
    void setSpriteAssetName(const std::string& name);
    const std::string& spriteAssetName() const;

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    std::string m_spriteAssetName; ///< from `spriteAssets`; empty while a loaded sprite is shown
};

} // namespace XGUI
