-- Requests to the game servers and their answers.
local S = native.Network.LuaSerialization
local manager = native.Network.NetworkManager.Instance
local server = require("game.config.server")

local connection = {}
local waiting = {} -- who hears the answer, by the request's number
local hearing = {} -- who hears what the server says by itself, by its kind
local entered, failed
local REFUSED = 2 -- the state of a response that tells an error

--- Sends one text and hands the text that comes back to `done`.
function connection.call(service, operation, text, done)
    waiting[S.messageSendId] = done or function() end -- the number that the next request gets
    S.WriteString(text)
    S.Send(service, operation)
end

local function fail(problem)
    print_war("No connection: " .. problem)
    failed()
end

--- A name that cannot be looked up is an error at once.
local function connect(operation, host, port)
    local isOnTheWay, problem = pcall(operation, manager, host, port)
    if not isOnTheWay then
        fail(problem)
    end
end

--- Logs in and goes over to the game server that the answer names. Then `done` is called, or `cancel`.
function connection.enter(account, done, cancel)
    entered, failed = done, cancel
    connection.account = account
    connect(manager.ConnectLogin, server.host, server.port)
end

--- Nobody is logged in any more.
function connection.leave()
    waiting, hearing, connection.account = {}, {}, nil
    manager:OnDisable()
end

function manager.onConnectEvent(kind, data)
    if data.error then
        fail(data.error)
    elseif kind.name == "LOGIN" then
        connection.call("ILogin", "login", connection.account, function(host)
            connect(manager.ConnectGate, host, S.ReadInt())
        end)
    else
        entered()
    end
end

function manager.onMessageInvoke(state, id)
    local done = waiting[id]
    waiting[id] = nil
    if state == REFUSED then
        print_err("The server answers with an error: " .. S.ReadString())
    elseif done then
        done(S.ReadString())
    end
end

--- From now on `act` hears what the server says by itself of this kind, such as "chat".
function connection.on(kind, act)
    hearing[kind] = act
end

--- The first word is the kind.
function manager.onMessage()
    local kind, text = S.ReadString():match("^(%S+) ?(.*)")
    if hearing[kind] then
        hearing[kind](text)
    end
end

--- The server is gone.
function connection.onLost() end

function manager.onDisconnectedEvent(kind, data)
    if not connection.account then
        return -- the player has logged out
    end
    print_war("Disconnected from " .. kind.name .. ": " .. tostring(data.error))
    connection.onLost()
end

return connection
