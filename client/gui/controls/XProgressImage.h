#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// A bar that grows from the left with the fill amount. The ends of its sliced sprite keep their size.
class XProgressImage : public XImage
{
    REGISTERED(XProgressImage)

public:
    std::vector<Ref<Sprite>> spriteAssets;

    /// A sprite of the list by its name with ".png", shown at once; any other is loaded.
    void setSpriteAssetName(const std::string& name);
    const std::string& spriteAssetName() const;

protected:
    void OnEnable() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    std::string m_spriteAssetName; ///< of the list; empty while a loaded sprite shows
};

} // namespace XGUI
