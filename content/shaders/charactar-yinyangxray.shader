{"shaderName": "X_Shader/C_Charactar/YinYangXray"}
