-- Brings what a place needs before anybody goes there. Some of it lies on the content server still, and that may fail:
-- then the player is asked.
local AssetUtility, Clock = native.AssetManagement.AssetUtility, native.Clock
local question = require("game.question")

local fetch = {}
local latest = {} -- what the player has asked for last; older wishes are forgotten

--- The content server has other files than this game knows of: a new version came out meanwhile.
local function isOutdated(problem)
    return problem:find("md5 error", 1, true) or problem:find(" 404", 1, true)
end

--- Asks whether to try again. Where only a new version helps, the game starts anew and brings it.
function fetch.ask(problem, retry, cancel)
    print_war("Not here: " .. problem)
    if isOutdated(problem) then
        question.ask({ 143, 144, 145, 147 }, native.XMobileUtility.RestartApplication, cancel)
    else
        question.ask({ 141, 142, 146, 147 }, retry, cancel)
    end
end

--- Loads an asset and hands its loader to `done`, or calls `cancel` if the player gives up.
function fetch.asset(name, done, cancel)
    local function load()
        local wish, told = {}, Clock.time + 1
        latest = wish
        local loader = AssetUtility.LoadAsset(name, native.SceneObject)
        function loader.onProgress(progress)
            if latest == wish and Clock.time > told then
                told = Clock.time + 3
                native.SystemTipGUI.ShowTip(get_lan(140):format(progress * 100), true)
            end
        end
        function loader.onComplete()
            if latest ~= wish then
                return
            elseif loader.Error == "" then
                done(loader)
            else
                fetch.ask(loader.Error, load, cancel)
            end
        end
    end
    load()
end

--- Nobody waits any more.
function fetch.forget()
    latest = {}
end

return fetch
