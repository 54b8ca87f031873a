-- The game from the moment when all is loaded: log in, enter the game server, open the scene.
local sound = require("game.sound")
local connection = require("game.connection")
local login = require("game.login")
local valley = require("game.valley")

local main = {}

local function enter(account)
    login.say(get_lan(4))
    connection.enter(account, function()
        connection.call("IEcho", "echo", account, function(answer)
            print_info("The game server answers " .. answer)
            login.say(get_lan(8))
            valley.open(account, answer, login.close)
        end)
    end)
end

function main.main()
    sound.start()
    login.open(enter)
    for _, word in pairs(native.Device.commandLine) do
        if word == "tour" then
            require("game.tour").start(login.button, valley.isOpen)
        end
    end
end

main.main_editor = main.main

return main
