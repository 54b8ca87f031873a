#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/Selectable.h"

/// Shows one of several options, and all of them in a list when it is clicked.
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
    /// Tells the listeners of a real change.
    void setValue(int value) { Set(value, true); }
    void SetValueWithoutNotify(int value) { Set(value, false); }
    Ref<Event<int>> onValueChanged = New<Event<int>>();

    /// Of the chosen option; a plain or a text-mesh text.
    Ref<Graphic> captionText;
    Ref<Image> captionImage;
    /// An inactive object with the look of the list. The toggle in it is the pattern for an item; the item's first
    /// text shows the option's, and an image called "Item Image" its picture.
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

    std::vector<Option> m_options;
    int m_value = 0;
    Ref<SceneObject> m_list;
    Ref<SceneObject> m_blocker; ///< takes what is pressed beside the list
};
