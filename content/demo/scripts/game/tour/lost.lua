-- Loses the server, takes the offer to connect anew, and goes on in the valley. All players there lose it, so this is only
-- played when it is asked for.
local M = native.RirUdero.GMEntityManager
local connection, hands = require("game.connection"), require("game.tour.hands")

return function(valley)
    local before = valley.widgets
    connection.call("IServer", "leave", "")
    hands.await(native.DefaultAlertGUI.IsOpen)
    hands.wait(0.5)
    print_info("The tour has lost the server")
    native.DefaultAlertGUI.s_DefaultAlertGUI.sureBtn.onClick:Invoke()
    hands.await(function() return valley.widgets and valley.widgets ~= before end)
    hands.await(function() return M.localEntity.skinInitialized end) -- the player is seen again
    hands.wait(1)
    print_info("The tour has found the server again")
end
