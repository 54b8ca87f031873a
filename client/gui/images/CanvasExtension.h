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

/// Places, colours and looks of the interface: conversions between screen and rectangles, grey and dim looks,
/// visibility that layouts respect.
struct CanvasExtension
{
    REGISTERED_VALUE(CanvasExtension)

    /// Shared by all that are grey, and so is the saturation last set on it. Made at the first need.
    static inline State<Ref<Material>> s_GrayMaterial;
    static inline State<Ref<Material>> s_DimMaterial;
    static constexpr Vector3 s_visiblePos{-9999, -9999, 0}; ///< where hidden layout items are parked

    static void AddClickEvent(Button& button, Action<> action);
    static void RemoveClickEvent(Button& button, const Action<>& action);
    static void ClearClickEvent(Button& button);

    /// In pixels of the GUI camera: lower left, upper left, upper right, lower right.
    static Vector3 GetScreenPointCorner(RectTransform& rect, int idx);
    static Vector3 GetLocalToScreenPoint(RectTransform& rect, Vector3 local);
    static Vector3 GetScreenToLocalPoint(RectTransform& rect, Vector3 screen);
    /// A point of the world, seen through the camera or the main one, in the rectangle's plane.
    static Vector3 GetWorldPointToLocalPoint(RectTransform& rect, Vector3 world, Camera* camera = nullptr);
    static void SetAnchorCenterSize(RectTransform& rect, float x, float y, float width, float height);
    static void SetSize(RectTransform& rect, float width, float height);

    /// How one graphic turns grey. Widgets with a look of their own add theirs; the first that answers true wins.
    using GrayLook = bool (*)(Graphic& graphic, bool isGary, float saturation);
    static void AddGrayLook(GrayLook look);
    static void SetGray(Graphic& graphic, bool isGary, float saturation = 0);
    /// Whether the graphic's material can turn grey by itself; then it does.
    static bool IsMaskGray(Graphic& graphic, bool isGary);
    static void SetGray(Selectable& control, bool isGary, bool isInCludeText = true);
    static void SetChildrenGray(RectTransform& rect, bool isGary, float saturation = 0,
                                bool containsSelf = true);
    static void SetTextGray(Graphic& text, bool isGary) { SetGray(text, isGary); }
    static void SetDim(Graphic& graphic, bool dim);

    /// "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" or the name of a colour.
    static void SetColor(RectTransform& rect, const std::string& html, bool includeChild = true);
    static void SetColor(Graphic& graphic, const std::string& html);

    static void SetVisibleByScale(SceneObject& object, bool visible);
    /// Takes the object out of its layout and out of sight without deactivating it.
    static void SetVisibleByLayout(SceneObject& object, bool visible);
    /// The nearest of the transform and 19 above it whose name contains "GUI_".
    static Transform* GetUITransformRoot(Transform* transform);
};
