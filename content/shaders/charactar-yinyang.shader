{"shaderName": "X_Shader/C_Charactar/YinYang"}
