-- Goes to every place while the content server is busy, breaks off, or has another version of what is not here yet. The
-- player gets there, or back. Other players have the same server, so this is only played when it is asked for.
local hands, places = require("game.tour.hands"), require("game.places")
local login, settings, wardrobe = require("game.login"), require("game.settings"), require("game.wardrobe")
local Input, Escape, alert = native.Input, native.Key.Escape, native.DefaultAlertGUI

local SERVER = "http://127.0.0.1:8080/control/fault?path=/content/"
local VALLEY = "04/valley_scene.asset"
local PLACES = { { "race", "08/race.asset" }, { "talk", "07/story.asset" }, { "arena", "09/arena.asset" } }
-- Each lasts until the player is asked, who presses that button.
local FAULTS = {
    { "status=503&seconds=10", "sureBtn" }, { "cutAt=0&seconds=10", "sureBtn" }, { "wrongAt=0&times=3", "cancelBtn" },
}

--- From now on the server answers like that when it is asked for the bundle, which is no longer here.
local function spoil(bundle, fault)
    local request = native.WebRequest.Get(SERVER .. bundle .. "&" .. fault):Send()
    hands.await(function() return request.isDone end)
    os.remove(native.ImageExtensionUtil.PhotographsPath:gsub("[^/]+/?$", "A_AssetBundles/") .. bundle)
end

local function enter(valley)
    hands.press(hands.await(login.button).transform)
    hands.await(function() return wardrobe.isDressed end)
    hands.wait(0.5) -- until the screen shows it
    hands.press(wardrobe.widgets.go.transform)
    hands.await(function() return valley.widgets end)
    hands.wait(2)
end

--- Tries until the player is there, and comes back.
local function visit(valley, name, button)
    local place = valley.widgets[name].transform
    hands.walk(places.find(name))
    hands.press(place)
    hands.await(function() return alert.IsOpen() or not valley.view.activeSelf end, 60)
    assert(valley.view.activeSelf, "The tour was not asked")
    while valley.view.activeSelf do
        if alert.IsOpen() then
            hands.wait(1)
            print_info("The tour is asked what to do")
            alert.s_DefaultAlertGUI[button].onClick:Invoke()
            if button == "cancelBtn" then -- the other one starts the game anew
                hands.wait(1)
                hands.press(place)
            end
        end
        coroutine.yield()
    end
    hands.wait(3)
    print_info("The tour has got there: " .. name)
    Input.PostKey(Escape, true)
    Input.PostKey(Escape, false)
    hands.await(function() return valley.view.activeSelf end)
end

return function(valley)
    for _, fault in ipairs(FAULTS) do
        local how, button = table.unpack(fault)
        settings.onLeave()
        -- Here once is enough: the client tries again by itself, and a scene that fails is an error in the log.
        spoil(VALLEY, how:gsub("&.*", "&times=1"))
        enter(valley)
        for _, place in ipairs(PLACES) do
            spoil(place[2], how)
            visit(valley, place[1], button)
        end
    end
    print_info("The tour has outlasted the outage")
end
