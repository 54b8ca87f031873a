-- Where the game server listens for logins. ./run starts one there.
return { host = "127.0.0.1", port = 9100 }
