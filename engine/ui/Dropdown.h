#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/Selectable.h"

/// Drop-down list: shows the selected option, and all options when it is clicked.
class Dropdown : public Selectable, public PointerClickHandler, public SubmitHandler
{
    REGISTERED(Dropdown)

public:
    struct Option
    {
        std::string text;
        Ref<Sprite> image;

        REGISTERED_VALUE(Option)
    };
    const std::vector<Option>& options() const { return m_options; }
    void setOptions(std::vector<Option> options);

    int value() const { return m_value; }
    /// Notifies the listeners if the value changes.
    void setValue(int value) { Set(value, true); }
    void SetValueWithoutNotify(int value) { Set(value, false); }
    Ref<Event<int /*index*/>> onValueChanged = New<Event<int>>();

    /// Shows the selected option; a plain or a text-mesh text.
    Ref<Graphic> captionText;
    Ref<Image> captionImage;
    /// Inactive object with the style of the list. The toggle in it is the template for items; the item's
    /// first text shows the option's text, and an image called "Item Image" its sprite.
    Ref<RectTransform> listTemplate;

    void Show();
    void Hide();
    bool isShown() const { return bool(m_list); }

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Set(int value, bool notify);
    void ShowCaption();
    void AddItem(SceneObject& pattern, int index);
    /// Opens the list upwards or to the other side where it has no room.
    void KeepOnScreen();
    void ShowChosen(RectTransform& content);

    std::vector<Option> m_options;
    int m_value = 0;
    Ref<SceneObject> m_list;
    Ref<SceneObject> m_blocker; ///< catches clicks outside the list
};
