{"shaderName": "X_Shader/P_PosEffect/CrossFlareBlend"}
