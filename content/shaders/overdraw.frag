// Overdraw view: each surface adds a little light to the pixels that it covers.
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = vec4(0.12, 0.05, 0.02, 1.0);
}
