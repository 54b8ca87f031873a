{"shaderName": "X_Shader/C_Charactar/GreyXray"}
