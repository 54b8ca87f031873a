{"shaderName": "Hidden/BrightPassFilter2"}
