-- The login screen: one button, which asks the channel's own login.
local sdk = native.GameSdkProxy.instance

local XHotSpot = native.XGUI.XHotSpot

local login = {}
local view, widgets = nil, {}

--- Shows a line below the button.
function login.say(text)
    widgets.message.text = text
end

function login.button()
    return widgets.enter
end

--- `done` gets the account once the player is logged in.
function login.open(done)
    local layer = native.XGUIManager.Instance:LuaInitLayer(0, "Screens", 0, 1)
    local loader = native.AssetManagement.AssetUtility.LoadAsset("GUI_Login_View.prefab", native.SceneObject)
    loader.onComplete = function()
        view = loader:Instantiate(layer.transform)
        -- Clear of a notch, and as far from the other side, so that the middle stays where it is.
        view.transform.offsetMin = native.UIAdpat.offsetMin
        view.transform.offsetMax = -native.UIAdpat.offsetMin
        view:GetComponent("XGUI::XView"):InitInject(widgets)
        widgets.enter.label = get_lan(1)
        widgets.enter.onClick:AddListener(function()
            login.say(get_lan(2))
            sdk:ReqLogin()
        end)
        XHotSpot.SetHotSpotActive("login/notice", true)
        widgets.notice.onClick:AddListener(function()
            XHotSpot.SetHotSpotActive("login/notice", false)
            native.SystemTipGUI.ShowTip(get_lan(9), true)
        end)
    end

    function sdk.onLoginEvent(account)
        print_info("Logged in as " .. account)
        done(account)
    end

    function sdk.onLoginFullEvent(isRunning)
        if not isRunning and not sdk:GetPhpUID() then
            login.say(get_lan(3))
        end
    end
end

function login.close()
    native.AssetManagement.AssetUtility.DestroyAsset(view)
    view, widgets = nil, {}
end

return login
