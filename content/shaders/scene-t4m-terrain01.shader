{"shaderName": "X_Shader/B_Scene/t4m_terrain01"}
