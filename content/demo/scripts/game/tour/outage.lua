-- Goes where the content is not here yet, while the content server is busy, gone, or has another version. The player gets
-- there, or back. Other players have the same server, so this is only played when it is asked for.
local hands, places = require("game.tour.hands"), require("game.places")
local Input, Escape = native.Input, native.Key.Escape

local SERVER = "http://127.0.0.1:8080/control/fault?path=/content/"
local BUNDLES = { race = "08/race.asset", talk = "07/story.asset", arena = "09/arena.asset" }

--- From now on the server answers like that when it is asked for the place's bundle, which is no longer here.
local function spoil(name, fault)
    local request = native.WebRequest.Get(SERVER .. BUNDLES[name] .. "&" .. fault):Send()
    hands.await(function() return request.isDone end)
    os.remove(native.ImageExtensionUtil.PhotographsPath:gsub("[^/]+/?$", "A_AssetBundles/") .. BUNDLES[name])
end

--- Presses that button of the question whether to try again.
local function answer(button)
    hands.await(native.DefaultAlertGUI.IsOpen, 60)
    hands.wait(1)
    print_info("The tour is asked what to do")
    native.DefaultAlertGUI.s_DefaultAlertGUI[button].onClick:Invoke()
    hands.wait(1)
end

return function(valley)
    local function press(name)
        hands.press(valley.widgets[name].transform)
    end
    --- Tries until the player is there, and comes back.
    local function visit(name)
        press(name)
        while valley.view.activeSelf do
            if native.DefaultAlertGUI.IsOpen() then
                answer("sureBtn")
            end
            coroutine.yield()
        end
        hands.wait(4)
        print_info("The tour has got there: " .. name)
        Input.PostKey(Escape, true)
        Input.PostKey(Escape, false)
        hands.await(function() return valley.view.activeSelf end, 120) -- the arena is seen to its end
    end

    hands.walk(places.find("race"))
    spoil("race", "status=503&seconds=10")
    visit("race")

    hands.walk(places.find("arena"))
    spoil("arena", "wrongAt=0") -- as with a new version
    press("arena")
    answer("cancelBtn") -- the other button starts the game anew
    spoil("arena", "times=1")
    visit("arena")

    hands.walk(places.find("talk"))
    spoil("talk", "cutAt=0")
    press("talk")
    answer("sureBtn")
    answer("cancelBtn")
    spoil("talk", "times=1")
    visit("talk")
    print_info("The tour has outlasted the outage")
end
