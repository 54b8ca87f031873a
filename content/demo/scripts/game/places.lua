-- Where there is something to do: its button shows when the player is near, and the little map shows the way.
local Vector2, Color = native.Vector2, native.Color
local session = require("game.session")
local travel = require("game.travel")

-- `name` is that of the button, `spot` the id of the sign on the map.
local places = {
    { name = "talk", x = 17, z = 5.5, near = 5, spot = 47, color = Color(1, 0.85, 0.45, 1) },
    { name = "race", x = 24, z = -14, near = 4, spot = 48, color = Color(0.6, 0.85, 1, 1) },
    { name = "arena", x = 28, z = 2, near = 4, spot = 49, color = Color(1, 0.6, 0.5, 1) },
}

local REACH, EDGE = 14, 62 -- of the map: units in the valley, and on the screen
local SIGN = 24 -- how wide a sign is

--- Signs that lie in the same direction make way for each other along the map's edge.
local function spread(signs)
    for _ = 1, 3 do
        local isFree = true
        for i, one in ipairs(signs) do
            for j = 1, i - 1 do
                local other = signs[j]
                local way = one.at - other.at
                local room = SIGN - way.magnitude
                if room > 0 then
                    way = (room < SIGN and way.normalized or Vector2(0, 1)) * (room / 2)
                    one.at, other.at, isFree = one.at + way, other.at - way, false
                end
            end
        end
        if isFree then
            return
        end
        for _, sign in ipairs(signs) do
            sign.at = sign.at * math.min(EDGE / math.max(sign.at.magnitude, 0.01), 1)
        end
    end
end

--- Follows the player over the valley from now on.
function places.watch(widgets)
    local signs = {}
    for i, place in ipairs(places) do
        local spot = native.SceneObject.Instantiate(widgets.spot, widgets.spot.transform.parent)
        spot:SetActive(true)
        spot:GetComponent("XGUI::XImage").color = place.color
        spot.transform:Find("Text"):GetComponent("XGUI::XTextMesh").text = get_lan(place.spot)
        signs[i] = { transform = spot.transform }
    end
    session.each(function()
        local state, x, _, z = travel.place()
        local canAct = state ~= "fly" and state ~= "dive"
        local forward = native.XCamera.mainCamera.transform.forward
        local ahead = native.Vector3(forward.x, 0, forward.z).normalized
        for i, place in ipairs(places) do
            local way = native.Vector3(place.x - x, 0, place.z - z)
            widgets[place.name].sceneObject:SetActive(way.magnitude < place.near and canAct)
            local spot = Vector2(way.x * ahead.z - way.z * ahead.x, way.x * ahead.x + way.z * ahead.z)
            local length = math.max(spot.magnitude, 0.01)
            signs[i].at = spot * (math.min(length / REACH, 1) * EDGE / length)
        end
        spread(signs)
        for _, sign in ipairs(signs) do
            sign.transform.anchoredPosition = sign.at
        end
    end)
end

--- Where that place is; nothing for an unknown one.
function places.find(name)
    for _, place in ipairs(places) do
        if place.name == name then
            return place.x, place.z
        end
    end
end

return places
