{"shaderName": "X_Shader/C_Charactar/PBR/StandardXray"}
