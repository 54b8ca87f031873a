-- Short messages, a text that types itself, and one with markup.
local parts = require("game.gallery.parts")

local messages = {}

function messages.toasts(area, view)
    local toasts = native.SceneObject.Instantiate(view.toasts, area):GetComponent("XGUI::XAlert")
    for i = 1, 12 do
        toasts:ShowAlert(("You have found a silver coin, number %d"):format(i), false, 0, false)
    end
    native.SystemTipGUI.ShowTip("A tip stands above everything", true)
end

function messages.typing(area)
    local text = parts.text(area, "", 30, 900, 200, 0, 120)
    local typing = text.sceneObject:AddComponent("XSimpleTypeEffect")
    typing.DialogContentText, typing.secondPerChar = text, 0.03
    typing:Play("很久以前，湖边住着一位老人。 Every evening he lit the lamp in the pavilion.")
    local rich = parts.rect(area, "Rich", 800, 200, -400, 0).sceneObject:AddComponent("XGUI::LRichText")
    rich.font, rich.maxLineWidth, rich.defaultLabSize, rich.defaultLabColor = native.Font.packaged, 800, 28, "#e8e0d0"
    rich.text = 'A reward of <lab txt="three hundred coins" color=#ffd060 isOutLine=true /> waits for whoever brings '
        .. '<lab txt="the old map" color=#7fd0ff isUnderLine=true data="map" /> back to the pavilion.'
end

--- Darkens all but the first button of the menu. What is below still hears the click.
function messages.guide(area, view)
    local aim = view.menu.transform:GetChild(0)
    local cover = parts.rect(area, "Guide", 4000, 3000)
    local canvas = parts.image(cover, native.Color(0, 0, 0, 0.7)).canvas
    cover.sceneObject:AddComponent("XGuidePass")
    local corners, camera = aim.worldCorners, canvas.worldCamera
    local low, high = camera:WorldToScreenPoint(corners[0]), camera:WorldToScreenPoint(corners[2])
    local middle, half = (low + high) / 2, (high - low) / 2
    local mask = cover.sceneObject:AddComponent("XGuideMask")
    mask:SetMaterial(1, native.Screen.width, native.Vector4(middle.x, middle.y, half.x * 1.1, half.y * 1.3))
end

return messages
