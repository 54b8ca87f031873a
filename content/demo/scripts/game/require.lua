-- Loads the game's modules, one a frame, while the loading screen shows how far it is.
local routines = require("game.routines")
local modules = { "game.sound", "game.connection", "game.views", "game.login", "game.world", "game.valley" }

local loading = { progress = 0, progressText = "" }

local function load()
    for i, name in ipairs(modules) do
        local isLoaded, problem = pcall(require, name)
        if not isLoaded then
            loading.error = problem -- the player is told, and the start ends
            return
        end
        loading.progress = i / #modules
        coroutine.yield()
    end
end

function loading.start()
    routines.start(load)
end

return loading
