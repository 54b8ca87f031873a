{"shaderName": "X_Shader/G_GUI/AvatarSoft"}
