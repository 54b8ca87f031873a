-- Loads the game's modules, one a frame, while the loading screen shows how far it is.
local modules = { "game.sound", "game.connection", "game.views", "game.login", "game.world", "game.valley" }

local loading = { progress = 0, progressText = "" }

local function load()
    for i, name in ipairs(modules) do
        require(name)
        loading.progress = i / #modules
        coroutine.yield()
    end
end

function loading.start()
    native.TimerManager.AddCoroutine(native.util.routine(load))
end

return loading
