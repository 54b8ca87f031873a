{"shaderName": "X_Shader/C_Charactar/Fur/LowFurUnlitXray"}
