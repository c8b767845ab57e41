// Adds one thin layer for everything that is drawn.
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = vec4(0.12, 0.05, 0.02, 1.0);
}
