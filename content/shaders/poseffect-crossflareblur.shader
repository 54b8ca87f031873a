{"shaderName": "X_Shader/P_PosEffect/CrossFlareBlur"}
