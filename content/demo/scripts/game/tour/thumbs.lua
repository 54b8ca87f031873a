-- Two thumbs at once, and a third finger: whoever walks can look around, strike, zoom and swipe a list meanwhile. What a
-- finger does ends the same on slow phones, so that all of it is checked here.
local hands, world = require("game.tour.hands"), require("game.world")
local parts = require("game.gallery.parts")
local M, Vector2 = native.RirUdero.GMEntityManager, native.Vector2

--- A stroke on the free part of the screen.
local function stroke(x, y, toX, toY, begins, moves)
    return { from = Vector2(x, y), to = Vector2(toX, toY), begins = begins or 0.2, moves = moves or 0.3 }
end

return function(valley)
    local unit = native.Screen.height / 720
    local rig = native.XCamera.mainCamera.sceneObject:GetComponentInParent("MMOCamera")
    local stick = hands.middle(valley.view.transform:Find("Stick"))
    local strike = hands.middle(valley.widgets.strike.transform)
    local list = parts.scroll(valley.view.transform, 200, 300, 200, 0)
    list.content.sizeDelta, list.inertia = Vector2(200, 3000), false
    parts.button(list.content, "row", 200, 3000)

    --- Plays the strokes while the first thumb holds the stick to a side, and checks by how much each thing has changed.
    local function try(what, side, strokes, turn, zoom, scroll)
        local before, row = rig.RotateAngles, list.content.anchoredPosition.y
        local chosen, x, _, z = world.chosen(), M.localEntity:GetPosition()
        for _, each in ipairs(strokes) do
            each.from, each.to = each.from * unit, each.to * unit
        end
        if side then
            table.insert(strokes, 1, { from = stick, to = stick + Vector2(side * 50, 0) * unit, rests = 0.9 })
        end
        hands.strokes(strokes)
        hands.wait(0.3)
        local after, toX, _, toZ = rig.RotateAngles, M.localEntity:GetPosition()
        local turned, zoomed = (after.y - before.y + 180) % 360 - 180, after.z - before.z
        local scrolled, way = list.content.anchoredPosition.y - row, math.sqrt((toX - x) ^ 2 + (toZ - z) ^ 2)
        print_info(("Two thumbs %s: turned by %.1f, zoomed by %.1f, scrolled by %.0f, walked %.1f"):format(
            what, turned, zoomed, scrolled, way))
        if math.abs(turned - turn) > 0.5 or math.abs(zoomed - zoom) > 0.1 or math.abs(scrolled - scroll) > 1
            or side and way < 1 or world.chosen() ~= chosen then
            error("They should have turned by " .. turn .. ", zoomed by " .. zoom .. " and scrolled by " .. scroll)
        end
    end
    hands.wait(0.5)
    local corners, gui = list.transform.worldCorners, native.XCamera.guiCamera
    local pixels = (gui:WorldToScreenPoint(corners[2]) - gui:WorldToScreenPoint(corners[0])).x / 200 -- of its units
    try("walk", 1, {}, 0, 0, 0)
    try("look around", -1, { stroke(600, 500, 760, 500) }, 40, 0, 0)
    try("look around quickly", 1, { stroke(720, 500, 560, 500, 0.21, 0.05) }, -40, 0, 0)
    try("zoom", nil, { stroke(500, 500, 450, 500), stroke(600, 500, 650, 500) }, 0, -2, 0)
    try("zoom while they walk", -1, { stroke(450, 500, 500, 500), stroke(650, 500, 600, 500) }, 0, 2, 0)
    local row = hands.middle(list.transform) / unit
    try("swipe a list", 1, { stroke(row.x, row.y - 60, row.x, row.y + 60, 0.21, 0.06) }, 0, 0, 120 * unit / pixels)
    local button, strikes = strike / unit, 0
    valley.widgets.strike.onClick:AddListener(function() strikes = strikes + 1 end)
    try("strike", -1, { stroke(button.x, button.y, button.x, button.y) }, 0, 0, 0)
    assert(strikes == 1, "The button has not heard the tap")
    list.sceneObject:DestroyNow()
    print_info("The tour has two thumbs")
end
