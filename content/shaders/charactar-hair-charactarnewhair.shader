{"shaderName": "X_Shader/C_Charactar/Hair/CharactarNewHair"}
