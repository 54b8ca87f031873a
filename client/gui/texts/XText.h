#pragma once

#include "engine/objects/State.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Text.h"

class GradientEffect;

namespace XGUI
{

/// Plain text that does not wrap at spaces.
class XText : public Text
{
    REGISTERED(XText)

public:
    static inline State<Color> grayColor = Color{58 / 255.0f, 69 / 255.0f, 92 / 255.0f, 1};
    static inline State<Color> grayOutlineColor = Color{122 / 255.0f, 122 / 255.0f, 122 / 255.0f, 1};

    // Static texts are taken from the language table when they are created.
    bool isStatic = false;
    std::int32_t languageId = 0; ///< 0 for none

    void setText(const std::string& text) override;
    void setColor(Color color) override;
    void SetVerticesDirty() override;

    /// Includes the effects on its object.
    void SetGray(bool res);
    Outline* OutLine();
    ::GradientEffect* GradientEffect();

    /// Replaces spaces by no-break spaces.
    static std::string Unbroken(std::string_view text);

protected:
    void OnCreate() override;
    void MeasureLayout(int axis) override;

private:
    void Localize();
    /// Replaces the spaces of its text.
    void KeepTogether();

    bool m_isCreated = false;
    bool m_hasOwnText = false; ///< set by code before it was shown; the language table does not replace it
    Ref<Outline> _outline;
    Ref<::GradientEffect> m_gradientEffect;
    std::optional<Color> m_CacheColor; ///< colour while not grey
    std::optional<Color> _outlineCacheColor;
};

} // namespace XGUI
