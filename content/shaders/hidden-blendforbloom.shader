{"shaderName": "Hidden/BlendForBloom"}
