-- Runs the race; twice when it plays this stage alone. It looks ahead and presses the keys that a player would.
local chat, hands, race = require("game.chat"), require("game.tour.hands"), require("game.race")
local Input, Key, Vector2, Physics2D = native.Input, native.Key, native.Vector2, native.Physics2D

local FLOOR = native.TinyGame.TBlockUtility.FloorLayer
local GATE = 1 -- the layer "Default"

local function press(key)
    Input.PostKey(key, true)
    Input.PostKey(key, false)
end

--- What lies so far ahead on the blocks: calls `see` with each thing and its place from the player's.
local function look(game, x, y, see)
    local blocks = game.platformBlockRoots[0].ActiveBlocks
    for i = 0, #blocks - 1 do
        local things = blocks[i] and blocks[i].entitys
        for k = 0, things and #things - 1 or -1 do
            if things[k] then
                local place = things[k].transform.position
                see(things[k], place.x - x, place.y - y)
            end
        end
    end
end

--- The key for this moment, if any.
local function choose(game)
    local player, at = game.player, game:GetPlayerPos()
    local x, y = at.x, at.y
    local reach = 0.55 + 5 * native.Clock.deltaTime -- a slow frame answers late
    local function meets(from, way, length, layer)
        return Physics2D.Raycast(from, way, length, layer).collider
    end
    local isThorn, isCoinAbove, isCoinBelow, isCoinAlong = false, false, false, false
    look(game, x, y, function(thing, dx, dy)
        if dx < 0 or dx > 3 then return end
        if thing.name == "Thorns" then
            isThorn = isThorn or (dx < reach + 0.55 and math.abs(dy) < 1)
        elseif thing.name == "Coin" then
            isCoinBelow = isCoinBelow or (dy < -0.9 and dx < 1.5)
            isCoinAlong = isCoinAlong or math.abs(dy) < 0.6
            isCoinAbove = isCoinAbove or (dy > 0.5 and dy < 1.6 and dx < reach + 0.2)
        end
    end)
    if player:IsHanging() then
        local isEnd = not meets(Vector2(x + 2 * reach, y + 0.2), Vector2(0, 1), 1.2, FLOOR)
        return (isEnd or not isCoinAlong) and Key.Space
    end
    if not player.OnFloor then
        return false
    end
    if meets(Vector2(x, y + 0.55), Vector2(1, 0), reach + 0.6, GATE) then
        return Key.K
    end
    local isGap = not meets(Vector2(x + reach, y), Vector2(0, -1), 1.5, FLOOR)
    local isStep = meets(Vector2(x, y - 0.3), Vector2(1, 0), reach + 0.8, FLOOR)
    if player.lastFloorColliderIsEdge and isCoinBelow then
        return Key.Down
    end
    return (isGap or isStep or isThorn or isCoinAbove) and Key.Space
end

local function run(number)
    local told = -10
    hands.await(function()
        local game = native.TinyGame.TinyGameManager.instance
        if game and game.isRunning then
            local key = choose(game)
            if key then
                press(key)
            end
            local x = game:GetPlayerPos().x - 2000
            if x >= told + 10 then
                told = x // 10 * 10
                print_info(("The tour races %d at %.0f"):format(number, told))
            end
        end
        return race.result
    end, 300)
    hands.wait(0.5)
    print_info("The tour has run: " .. race.result:gsub("\n", ", "))
end

return function(valley, isAlone)
    chat.open() -- stands beside the button on a wide screen, and over it on a narrow one
    hands.await(function() return chat.widgets end)
    valley.widgets.race.onClick:Invoke()
    hands.await(function() return not valley.view.activeSelf and race.widgets end)
    assert(not chat.widgets, "The chat lies over the race")
    run(1)
    if isAlone then
        local first = race.result
        hands.press(race.widgets.again.transform)
        hands.await(function() return not race.result end)
        run(2)
        print_info("The tour's second run was " .. (race.result == first and "the same" or "another"))
    end
    hands.press(race.widgets.back.transform)
    hands.wait(2)
    print_info("The tour has raced")
end
