-- The login screen: one button, which asks the channel's own login.
local sdk = native.GameSdkProxy.instance
local XHotSpot = native.XGUI.XHotSpot
local notices = require("game.notices")
local views = require("game.views")

local login = {}
local view, widgets = nil, {}
local said = ""
local hasAccount = false -- since the last try
local back -- leads back from what takes long

--- Shows a line below the button, as soon as there is one.
function login.say(text)
    said = text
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

function login.button()
    return widgets.enter
end

--- `done` gets the account once the player is logged in.
function login.open(done)
    said, back = "", nil
    views.open("GUI_Login_View.prefab", function(...)
        view, widgets = ...
        widgets.message.text = said
        login.offerBack(back)
        widgets.enter.onClick:AddListener(function()
            if back then
                return back()
            end
            login.say(get_lan(2))
            sdk:ReqLogin()
        end)
        native.DefaultLoaderGUI.Close() -- its bar would go on for some seconds
        XHotSpot.SetHotSpotActive("login/notice", true)
        widgets.notice.onClick:AddListener(function()
            XHotSpot.SetHotSpotActive("login/notice", false)
            notices.show(get_lan(9))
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

function login.close()
    if view then
        views.close(view)
        view, widgets = nil, {}
    end
end

return login
