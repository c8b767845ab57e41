// Where the things are that get a line around them.
layout(location = 0) out vec4 outColor;

void main() { outColor = vec4(1.0); }
