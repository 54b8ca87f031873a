/*
 * Connects the editing logic of the base class with a Text component, to which the overrides pass
 * on text, wrapping and pen positions.
 */
#pragma once

#include "engine/ui/InputFieldBase.h"
#include "engine/ui/Text.h"

/// Input field with a plain text.
class InputField : public InputFieldBase
{
    REGISTERED(InputField)

public:
    Text* textComponent() const { return m_textComponent; }
    void setTextComponent(Ref<Text> text) { m_textComponent = std::move(text); }

protected:
    // May be null until a component is set. The other overrides use it without a check, so the
    // base asks here first.
    Graphic* textGraphic() const override { return m_textComponent; }
    void ShowText(const std::string& text) override;
    bool wraps() const override
    {
        return m_textComponent->horizontalOverflow() == Text::HorizontalOverflow::Wrap;
    }
    void StopWrapping() override
    {
        m_textComponent->setHorizontalOverflow(Text::HorizontalOverflow::Overflow);
    }
    void GetPens(std::vector<Vector2>& pens) const override { m_textComponent->GetPens(pens); }
    float lineHeight() const override;

private:
    Ref<Text> m_textComponent;
};
