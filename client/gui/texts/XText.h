#pragma once

#include "engine/objects/State.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Text.h"

class GradientEffect;

namespace XGUI
{

/// A plain text. Its lines do not break at blanks.
class XText : public Text
{
    REGISTERED(XText)

public:
    static inline State<Color> grayColor = Color{58 / 255.0f, 69 / 255.0f, 92 / 255.0f, 1};
    static inline State<Color> grayOutlineColor = Color{122 / 255.0f, 122 / 255.0f, 122 / 255.0f, 1};

    // A static text takes its content from the language table when it is created.
    bool isStatic = false;
    std::int32_t languageId = 0; ///< 0 for none

    void setText(const std::string& text) override;
    void setColor(Color color) override;
    void SetVerticesDirty() override;

    /// With the effects on its object.
    void SetGray(bool res);
    Outline* OutLine();
    ::GradientEffect* GradientEffect();

    /// The text with blanks at which no line breaks.
    static std::string Unbroken(std::string_view text);

protected:
    void OnCreate() override;
    void MeasureLayout(int axis) override;

private:
    void Localize();
    /// Replaces the blanks at which lines would break.
    void KeepTogether();

    bool m_isCreated = false;
    bool m_hasOwnText = false; ///< given before it was shown; the language table does not replace it
    Ref<Outline> _outline;
    Ref<::GradientEffect> m_gradientEffect;
    std::optional<Color> m_CacheColor; ///< shown while it is not grey
    std::optional<Color> _outlineCacheColor;
};

} // namespace XGUI
