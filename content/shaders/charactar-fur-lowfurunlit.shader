{"shaderName": "X_Shader/C_Charactar/Fur/LowFurUnlit"}
