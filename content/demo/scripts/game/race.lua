-- The race behind the gate: run, jump, take the coins and mind the thorns.
local Utility, Manager = native.TinyGame.TinyGameUtility, native.TinyGame.TinyGameManager
local AssetUtility = native.AssetManagement.AssetUtility
local views = require("game.views")

local race = {}

local RUNNING, END, DEAD = 1, 4, 5 -- states of the game
local COIN, HURT = 10, 5 -- what the player meets

--- Someone who runs, below the player's body.
local function addFigure(player)
    local loader = AssetUtility.LoadAsset("z_zs_tpose.prefab", native.SceneObject)
    loader.onComplete = function()
        local figure = loader:Instantiate(player.transform)
        figure.transform.localPosition = native.Vector3(0, -0.62, 0)
        figure.transform.localEulerAngles = native.Vector3(0, 90, 0)
        figure.transform.localScale = native.Vector3(0.75, 0.75, 0.75)
        local animator = figure:GetComponent("AnimationController")
        animator:SetInteger("move", 1)
        function player.onGroundedChange(isGrounded)
            animator:Play(isGrounded and "base_run" or "base_fall")
        end
    end
end

--- Runs once through. `done` gets the number of coins.
function race.start(done)
    local coins, view = 0, nil
    Utility.LoadLevel("race.prefab", function()
        local game = Manager.instance
        local player = game.player
        addFigure(player)

        views.open("GUI_Race_View.prefab", function(opened, widgets)
            view, race.widgets = opened, widgets
            widgets.jump.onClick:AddListener(function() player:Operation_Jump() end)
            widgets.dash.onClick:AddListener(function() player:Operation_Dash() end)
            widgets.coins.text = get_lan(18):format(0)
            game:SetState(RUNNING)
        end)
        function player.onEntityEvent(kind)
            coins = math.max(coins + (kind == COIN and 1 or kind == HURT and -3 or 0), 0)
            race.widgets.coins.text = get_lan(18):format(coins)
        end
        function Manager.onStateChange(state)
            if state.value == END or state.value == DEAD then
                Manager.onStateChange = nil
                views.close(view)
                Utility.ClearLevel()
                done(coins)
            end
        end
    end)
end

return race
