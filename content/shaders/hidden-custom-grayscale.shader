{"shaderName": "Hidden/Custom/Grayscale"}
