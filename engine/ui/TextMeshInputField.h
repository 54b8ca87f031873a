/*
 * Adapts the input field's base to a distance-field text by forwarding its questions about
 * wrapping, caret positions and line height. The forwarding methods use the component without a
 * null check, so it must be set before the base calls them.
 */
#pragma once

#include "engine/ui/InputFieldBase.h"
#include "engine/ui/TextMeshText.h"

/// Input field with a text-mesh text.
class TextMeshInputField : public InputFieldBase
{
    REGISTERED(TextMeshInputField)

public:
    TextMeshText* textComponent() const { return m_textComponent; }
    void setTextComponent(Ref<TextMeshText> text) { m_textComponent = std::move(text); }

protected:
    Graphic* textGraphic() const override { return m_textComponent; }
    void ShowText(const std::string& text) override;
    bool wraps() const override { return m_textComponent->enableWordWrapping(); }
    void StopWrapping() override { m_textComponent->setEnableWordWrapping(false); }
    void GetPens(std::vector<Vector2>& pens) const override { m_textComponent->GetPens(pens); }
    // The default font size of 36 gives 43.2.
    float lineHeight() const override { return m_textComponent->fontSize() * 1.2f; }

private:
    Ref<TextMeshText> m_textComponent;
};
