-- The login screen: one button, which asks the channel's own login.
local sdk = native.GameSdkProxy.instance
local LocalPrefs, XHotSpot = native.LocalPrefs, native.XGUI.XHotSpot
local notices = require("game.notices")
local routines = require("game.routines")
local sound = require("game.sound")
local views = require("game.views")

local login = {}
local view, widgets = nil, {}
local hasAccount = false -- since the last try
local back -- leads back from what takes long

--- Shows a line below the button.
function login.say(text)
    if widgets.message then
        widgets.message.text = text
    end
end

--- From now on the button calls `leave`. Without one it logs in again.
function login.offerBack(leave)
    back = leave
    if widgets.enter then
        widgets.enter.label = get_lan(back and 147 or 1)
    end
end

function login.close()
    if view then
        views.close(view)
        view, widgets = nil, {}
    end
end

local function show(opened, found)
    login.close() -- the player has turned back on an earlier one
    view, widgets = opened, found
    view:GetComponent("CanvasGroup").alpha = 1
    login.offerBack()
    widgets.enter.onClick:AddListener(function()
        if back then
            return back()
        end
        login.say(get_lan(2))
        sdk:ReqLogin()
    end)
    local notice = get_lan(9)
    XHotSpot.SetHotSpotActive("login/notice", LocalPrefs.GetString("notice") ~= notice) -- until it was read
    widgets.notice.onClick:AddListener(function()
        XHotSpot.SetHotSpotActive("login/notice", false)
        notices.show(notice)
        LocalPrefs.SetString("notice", notice)
    end)
end

function login.button()
    return widgets.enter
end

--- `done` gets the account once the player is logged in. Whatever is on the screen stays there until this one has its
--- sky, which is a video. Then `clear` is called, if there is one.
function login.open(done, clear)
    views.open("GUI_Login_View.prefab", function(opened, found)
        local isReady = false
        found.video:SetVolume(sound.volume("MusicVolume")) -- its sound goes past the mixer
        function found.video.onReady()
            isReady = true
        end
        routines.start(function()
            routines.await(function() return isReady end, 2)
            show(opened, found)
            if native.DefaultLoaderGUI.GetIsInit() then
                native.DefaultLoaderGUI.SetProgress(1, 0) -- by itself the bar would go on for some seconds
                coroutine.yield() -- the frame that has loaded all of this lasted long
                routines.wait(0.25) -- it is seen full
                native.DefaultLoaderGUI.Close()
            end
            if clear then
                clear()
            end
        end)
    end)

    function sdk.onLoginEvent(account)
        hasAccount = true
        print_info("Logged in as " .. account)
        done(account)
    end

    function sdk.onLoginFullEvent(isRunning)
        if isRunning then
            hasAccount = false
        elseif not hasAccount then
            login.say(get_lan(3))
        end
    end
end

return login
