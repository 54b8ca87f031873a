{"shaderName": "X_Shader/P_PosEffect/CrossFlareCutoff"}
