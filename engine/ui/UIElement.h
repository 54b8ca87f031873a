#pragma once

#include "engine/ui/RectTransform.h"

/// Base of all that works on a rectangle. Its object gets a rectangle transform when it has none.
/// A class that overrides a step calls its base's first.
class UIElement : public Component
{
    REGISTERED(UIElement)

public:
    RectTransform* rectTransform() const { return RectTransform::Of(transform()); }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    /// The rectangle has another size or pivot. Only while enabled.
    virtual void OnRectChanged() {}

private:
    friend class RectTransform;
};
