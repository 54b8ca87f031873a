-- Plays the player when nobody is there: for ./run without a display, and for tests. It goes through all that there is
-- to see, and says where it is, so that pictures can be taken. `./run -- tour race` plays that stage alone.
local hands = require("game.tour.hands")
local places = require("game.places")
local routines = require("game.routines")
local wardrobe = require("game.wardrobe")

local tour = {}

local STAGES = { -- the files in the folder `tour`
    "valley", "thumbs", "fight", "story", "arena", "race", "weather", "travel", "bag", "chat", "settings",
    "leave",
}
local EXTRAS = { "lost", "outage" } -- played only when they are named

local function enter(button, valley)
    hands.await(function() return not native.DefaultLoaderGUI.GetIsInit() and button() end, 60)
    hands.wait(1)
    print_info("The tour is at the login screen")
    hands.press(button().transform)
    hands.await(function() return wardrobe.isDressed end)
    hands.wait(1.5)
    hands.press(wardrobe.widgets.panel.transform:Find("Row3"):GetChild(3))
    hands.wait(1.5)
    print_info("The tour chooses its looks")
    hands.press(wardrobe.widgets.go.transform)
    hands.await(function() return valley.widgets end)
    hands.wait(2)
    print_info(("The tour has turned by %.0f degrees"):format(hands.swipe()))
    local music = native.AudioManager.GetGroup("Music"):GetAuidoByName("BGM_Meadow.wav")
    print_info("The tour hears " .. (music and music.audioSource.playing and music.assetName or "nothing"))
    print_info("The tour is in the valley")
end

--- Whoever goes round must find as much as the last time. Tells what there is, and by how much it differs.
local function count(round, before)
    collectgarbage()
    collectgarbage()
    local now, changes = native.Census.Take(), {}
    now.lua = math.floor(collectgarbage("count"))
    print_info(("Round %d: %d objects, %d components, %d assets with %d references, %d files, %d KiB, %d of Lua"):format(
        round, now.objects, now.components, now.assets, now.references, now.files, now.memory, now.lua))
    for name, number in pairs(now) do
        if before and number ~= (before[name] or 0) then
            changes[#changes + 1] = ("%s %+d"):format(name, number - (before[name] or 0))
        end
    end
    table.sort(changes)
    print_info("Changes: " .. table.concat(changes, ", "))
    return now
end

--- `button` gives the login screen's button once it is there. `words` may name the stages to play; with "short" among
--- them the tour ends in the valley, and with "loop" it goes round until somebody ends it.
function tour.start(button, valley, words)
    local stages, isPart = table.move(STAGES, 1, #STAGES, 1, {}), words.short
    for _, stage in ipairs(EXTRAS) do
        stages[#stages + 1] = words[stage] and stage
    end
    for _, stage in ipairs(stages) do
        isPart = isPart or words[stage]
    end
    routines.start(function()
        local round, counts = 0, nil
        repeat
            if not valley.widgets then
                enter(button, valley)
            end
            for _, stage in ipairs(stages) do
                if words[stage] or not isPart then
                    local x, z = places.find(stage == "story" and "talk" or stage)
                    if x then
                        hands.walk(x, z)
                    end
                    require("game.tour." .. stage)(valley, words[stage])
                end
            end
            if words.loop then
                hands.wait(5) -- until what is on its way has come, and what has ended is gone
                round = round + 1
                counts = count(round, counts)
            elseif not valley.widgets then -- logged out: the way back belongs to it
                enter(button, valley)
            end
        until not words.loop
        hands.wait(0.5)
        native.Application.Quit()
    end)
end

return tour
