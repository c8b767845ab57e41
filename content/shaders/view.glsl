// What every shader of a view knows. The same as ViewBlock.cs.
// Places are relative to the viewer wherever a name says "near": the small numbers keep far corners of a map still.
struct Lamp
{
    vec4 place;      // near; w: range
    vec4 color;      // w: cosine at which a spot has ended, -2 for a lamp that shines all round
    vec4 direction;  // w: cosine at which a spot begins to fade
};

// Where something stands on the ground.
struct Contact
{
    vec4 place;    // near
    vec4 right;    // w: half its width
    vec4 forward;  // w: half its length
    vec4 reach;    // x, z: its middle, near; w: the square of how far from there its shade ends
};

layout(std140, binding = 0) uniform View
{
    mat4 viewMatrix;         // near -> picture
    mat4 viewInverse;
    mat4 shadowMatrices[4];  // near -> shadow map
    vec4 shadowEnds;         // those that are not there end with the last
    vec4 shadowPixels;
    mat4 farShadowMatrix;    // near -> the coarse shadow map of the whole land
    vec4 farShadowPixel;     // its size in metres, 0 for no map
    vec4 viewer;             // w: number of lamps
    vec4 viewForward;        // w: 1 without perspective
    vec4 screen;             // width, height, 1 / width, 1 / height
    vec4 clock;              // game time, real time, length of the frame; w: near plane
    vec4 sunDirection;       // towards the sun; w: cosine of its disc
    vec4 sunColor;           // w: the share of it that reaches into shadows
    vec4 skySun;             // towards where the sky glows; w: levels of its mirror image, 0 for none
    vec4 skyTop;
    vec4 skyMiddle;          // w: its height, as the sine of the angle above the horizon
    vec4 skyHorizon;         // w: how dark the shadows of clouds are
    vec4 skySunward;         // the horizon below the sun
    vec4 skySide;            // how much of that a direction along the horizon has: factors of x and z, and what all have
    vec4 skyHalo;            // w: how close to the sun it stays
    vec4 ambient[9];         // factors of 1, x, y, z, xx, yy, xy, yz, zx of a direction
    vec4 shade[9];           // the same, as eyes see it in the shade
    vec4 fog;                // density, falloff with height, start, limit
    vec4 fogColor;           // w: 1 for fog that grows with the square of the distance, 2 for fog that grows with the distance, 0 for haze
    vec4 viewDetail;         // share of the picture's height that a metre counts for from a metre away; what a pixel is of a shadow map
    Lamp lamps[16];
    Contact contacts[6];
};

// From a place in the picture (0 to 1) and its depth back to the scene. The sky, at depth 0, counts as very far.
vec3 nearFromDepth(vec2 uv, float depth)
{
    vec4 p = viewInverse * vec4(uv * 2.0 - 1.0, max(depth, 1e-7), 1.0);
    return p.xyz / p.w;
}

// Towards the viewer.
vec3 toViewer(vec3 near)
{
    return viewForward.w > 0.5 ? -viewForward.xyz : normalize(-near);
}
