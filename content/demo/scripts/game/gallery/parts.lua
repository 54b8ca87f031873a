-- Boxes, texts, buttons and scroll views, made by scripts alone.
local Vector2, Color = native.Vector2, native.Color

local parts = { ground = Color(0.13, 0.15, 0.19, 0.9), accent = Color(0.2, 0.42, 0.5, 1) }

--- A rectangle that stands in the middle of its parent, or so far from there.
function parts.rect(parent, name, width, height, x, y)
    local object = native.SceneObject(name, parent)
    object.layer = parent.sceneObject.layer
    local rect = object:AddComponent("RectTransform")
    rect.sizeDelta = Vector2(width, height)
    rect.anchoredPosition = Vector2(x or 0, y or 0)
    return rect
end

function parts.hang(rect)
    rect.anchorMin, rect.anchorMax, rect.pivot = Vector2(0, 1), Vector2(0, 1), Vector2(0, 1)
    rect.anchoredPosition = Vector2(0, 0)
    return rect
end

function parts.image(rect, color)
    local image = rect.sceneObject:AddComponent("Image")
    image.color = color
    return image
end

function parts.text(parent, content, size, width, height, x, y)
    local text = parts.rect(parent, "Text", width, height, x, y).sceneObject:AddComponent("XGUI::XTextMesh")
    text.fontSize, text.alignment, text.raycastTarget = size, native.Anchor.MiddleCenter, false
    text.text = content
    return text
end

function parts.button(parent, label, width, height, x, y, clicked)
    local rect = parts.rect(parent, label, width, height, x, y)
    parts.image(rect, parts.accent)
    parts.text(rect, label, 24, width, height)
    local button = rect.sceneObject:AddComponent("XGUI::XButton")
    rect.sceneObject:AddComponent("XGUI::XButtonScaleTween")
    if clicked then
        button.onClick:AddListener(clicked)
    end
    return button
end

--- A view that shows a part of its content, on a dark ground.
function parts.scroll(parent, width, height, x, y)
    local rect = parts.rect(parent, "Scroll", width, height, x, y)
    parts.image(rect, parts.ground)
    rect.sceneObject:AddComponent("RectMask")
    local scroll = rect.sceneObject:AddComponent("XGUI::XScrollRect")
    scroll.content = parts.hang(parts.rect(rect, "Content", width, height))
    scroll.horizontal = false
    return scroll
end

return parts
