{"shaderName": "X_Shader/B_Scene/Light BlinnPhong RSKY Weather Mega"}
