// Mask of the things that get an outline.
layout(location = 0) out vec4 outColor;

void main() { outColor = vec4(1.0); }
