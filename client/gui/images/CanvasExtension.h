#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Math.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

class Button;
class Camera;
class Graphic;
class Material;
class RectTransform;
class Selectable;

/// Functions for positions, colours and grey or dimmed styles of the user interface, and for hiding objects from
/// layouts.
struct CanvasExtension
{
    REGISTERED_VALUE(CanvasExtension)

    /// Shared by everything that is grey, together with the saturation set last. Created at the first use.
    static inline State<Ref<Material>> s_GrayMaterial;
    static inline State<Ref<Material>> s_DimMaterial;
    static constexpr Vector3 s_visiblePos{-9999, -9999, 0}; ///< position of hidden layout items

    static void AddClickEvent(Button& button, Action<> action);
    static void RemoveClickEvent(Button& button, const Action<>& action);
    static void ClearClickEvent(Button& button);

    /// Corner in pixels of the interface's camera: lower left, upper left, upper right, lower right.
    static Vector3 GetScreenPointCorner(RectTransform& rect, int idx);
    static Vector3 GetLocalToScreenPoint(RectTransform& rect, Vector3 local);
    static Vector3 GetScreenToLocalPoint(RectTransform& rect, Vector3 screen);
    /// Converts a world position, seen by the camera or else the main one, to the rectangle's local space.
    static Vector3 GetWorldPointToLocalPoint(RectTransform& rect, Vector3 world, Camera* camera = nullptr);
    static void SetAnchorCenterSize(RectTransform& rect, float x, float y, float width, float height);
    static void SetSize(RectTransform& rect, float width, float height);

    /// Turns one graphic grey. Widgets with their own style add a function; the first that returns true is used.
    using GrayLook = bool (*)(Graphic& graphic, bool isGary, float saturation);
    static void AddGrayLook(GrayLook look);
    static void SetGray(Graphic& graphic, bool isGary, float saturation = 0);
    /// Turns the graphic grey through its own material. False when that does not support it.
    static bool IsMaskGray(Graphic& graphic, bool isGary);
    static void SetGray(Selectable& control, bool isGary, bool isInCludeText = true);
    static void SetChildrenGray(RectTransform& rect, bool isGary, float saturation = 0,
                                bool containsSelf = true);
    static void SetTextGray(Graphic& text, bool isGary) { SetGray(text, isGary); }
    static void SetDim(Graphic& graphic, bool dim);

    /// Accepts "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" and names of colours.
    static void SetColor(RectTransform& rect, const std::string& html, bool includeChild = true);
    static void SetColor(Graphic& graphic, const std::string& html);

    static void SetVisibleByScale(SceneObject& object, bool visible);
    /// Hides the object and removes it from its layout without deactivating it.
    static void SetVisibleByLayout(SceneObject& object, bool visible);
    /// Nearest transform whose name contains "GUI_", among the given one and 19 above it.
    static Transform* GetUITransformRoot(Transform* transform);
};
