-- Routines that run on until the player logs out.
local routines = require("game.routines")

local session = {}
local running = {}

function session.run(act)
    running[#running + 1] = routines.start(act)
end

function session.stop()
    for _, routine in ipairs(running) do
        native.TimerManager.DelCoroutine(routine)
    end
    running = {}
end

return session
