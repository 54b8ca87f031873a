-- Brings what a place needs before anybody goes there. Some of it lies on the content server still, and that may fail:
-- then the player is asked.
local AssetUtility, Button = native.AssetManagement.AssetUtility, native.DefaultAlertGUI.ButtonOpt
local Clock = native.Clock

local fetch = {}
local latest = {} -- what the player has asked for last; older wishes are forgotten

--- The content server has other files than this game knows of: a new version came out meanwhile.
local function isOutdated(problem)
    return problem:find("md5 error", 1, true) or problem:find(" 404", 1, true)
end

--- Asks whether to try again. Where only a new version helps, the game starts anew and brings it.
function fetch.ask(problem, retry, cancel)
    print_war("Not here: " .. problem)
    local isNew = isOutdated(problem)
    local box = native.DefaultAlertGUI.Open(get_lan(isNew and 143 or 141), get_lan(isNew and 144 or 142),
        get_lan(isNew and 145 or 146), get_lan(147), Button.Sure.value | Button.Cancel.value)
    function box.onClick(button)
        box.onClick = nil -- others use the box too
        if button ~= Button.Sure.value then
            if cancel then cancel() end
        elseif isNew then
            native.XMobileUtility.RestartApplication()
        else
            retry()
        end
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
