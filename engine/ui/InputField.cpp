/*
 * Shows the text of the input field through a plain Text component and measures its lines.
 */
#include "engine/ui/InputField.h"

#include "engine/objects/Register.h"

REGISTER(InputField, InputFieldBase)
{
    c.Field<&InputField::m_textComponent>("textComponent", Marks::Content);
    c.Property<&InputField::textComponent, &InputField::setTextComponent>("textComponent");
}

void InputField::ShowText(const std::string& text)
{
    // Tags that a player types must appear as they are.
    m_textComponent->setSupportRichText(false);
    m_textComponent->setText(text);
}

float InputField::lineHeight() const
{
    // Without a font, the font size alone serves as the height.
    const Font* font = m_textComponent->font();
    return static_cast<float>(m_textComponent->fontSize()) * (font ? font->lineHeight() : 1);
}
