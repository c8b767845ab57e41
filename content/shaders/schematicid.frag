// Writes ids: the group of plates, the topmost module, its state, and the state of a damaged module however deep it lies.
uniform vec4 _OrvelTopShell;
uniform vec4 _OrvelTopModule;
uniform vec4 _OrvelTopState;
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = vec4(_OrvelTopShell.x, _OrvelTopModule.x, _OrvelTopState.x, _OrvelTopState.x);
}
