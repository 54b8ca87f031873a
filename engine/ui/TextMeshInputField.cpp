/*
 * Connects an input field to the distance-field text component that displays its string.
 */
#include "engine/ui/TextMeshInputField.h"

#include "engine/objects/Register.h"

REGISTER(TextMeshInputField, InputFieldBase)
{
    c.Field<&TextMeshInputField::m_textComponent>("textComponent", Marks::Content);
    c.Property<&TextMeshInputField::textComponent, &TextMeshInputField::setTextComponent>("textComponent");
}

void TextMeshInputField::ShowText(const std::string& text)
{
    // Goes off first, so that typed tags show as plain characters.
    m_textComponent->setRichText(false);
    m_textComponent->setText(text);
}
