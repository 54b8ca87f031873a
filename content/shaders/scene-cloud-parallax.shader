{"shaderName": "X_Shader/B_Scene/Cloud Parallax"}
