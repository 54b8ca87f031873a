#pragma once

#include "engine/device/Screen.h"
#include "engine/rendering/device/DrawList.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasContent.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UIRebuild.h"
#include "tests/support/Fixture.h"

/// A screen of 1280 x 720 with one canvas over it, whose units are pixels.
template <class Base>
class UITestOf : public Base
{
protected:
    void SetUp() override
    {
        Base::SetUp();
        canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    }

    /// An object with the component, centred in its parent.
    template <class T>
    T& Add(const char* name, Vector2 size = {100, 100}, Vector2 position = {0, 0},
           Transform* parent = nullptr)
    {
        auto* object = SceneObject::Make(name, parent ? parent : canvas->transform());
        auto* rect = object->AddComponent<RectTransform>();
        rect->setSizeDelta(size);
        rect->setAnchoredPosition(position);
        if constexpr (std::is_same_v<T, RectTransform>)
            return *rect;
        else
            return *object->AddComponent<T>();
    }

    /// What the camera draws of all canvases, in order; none for the overlay.
    std::vector<std::string> Drawn(Camera* camera = nullptr)
    {
        m_list.Clear();
        for (Canvas* root : Canvas::roots())
            if (!camera || root->eventCamera())
                root->content().AddDraws(camera ? View(*camera) : View::Overlay(), m_list);
        std::vector<std::string> names;
        for (const Draw* draw : m_list.Sorted())
            names.push_back(draw->source->name());
        return names;
    }
    std::span<const Draw* const> draws() { return m_list.Sorted(); }

    Canvas* canvas = nullptr;

private:
    DrawList m_list;
};
using UITest = UITestOf<FrameTest>;

/// Lower left and upper right corner of each quad, as "(x, y)-(x, y)".
inline std::vector<std::string> Quads(const Graphic& graphic)
{
    std::vector<std::string> quads;
    const auto& vertices = graphic.mesh().vertices;
    for (std::size_t i = 0; i + 3 < vertices.size(); i += 4)
    {
        Vector2 low(INFINITY), high(-INFINITY);
        for (int corner = 0; corner < 4; ++corner)
        {
            low = glm::min(low, Vector2(vertices[i + corner].position));
            high = glm::max(high, Vector2(vertices[i + corner].position));
        }
        char text[80];
        std::snprintf(text, sizeof text, "(%g, %g)-(%g, %g)", low.x, low.y, high.x, high.y);
        quads.push_back(text);
    }
    return quads;
}
