-- Routines that run on until the player logs out.
local routines = require("game.routines")

local session = {}
local running = {}

function session.run(act)
    local isOver, routine = false, nil
    routine = routines.start(function()
        act()
        isOver = true
        if routine then
            running[routine] = nil
        end
    end)
    if not isOver then
        running[routine] = true
    end
end

function session.stop()
    for routine in pairs(running) do
        native.TimerManager.DelCoroutine(routine)
    end
    running = {}
end

return session
