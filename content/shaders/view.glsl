// Uniform block of a view; must match ViewBlock.cs. "Near" in a name means a camera-relative position: small numbers keep the far
// corners of a map from trembling.
struct Lamp
{
    vec4 place;      // camera-relative; w: range
    vec4 color;      // w: cosine of the angle at which a spot light ends, -2 for a point light
    vec4 direction;  // w: cosine of the angle at which a spot light begins to fade
};

// A thing that stands on the ground.
struct Contact
{
    vec4 place;    // camera-relative
    vec4 right;    // w: half the thing's width
    vec4 forward;  // w: half the thing's length
    vec4 reach;    // x, z: the thing's centre, camera-relative; w: square of a distance that its shade does not reach
};

layout(std140, binding = 0) uniform View
{
    mat4 viewMatrix;         // from a camera-relative position to clip space
    mat4 viewInverse;
    mat4 shadowMatrices[4];  // from a camera-relative position to the shadow map
    vec4 shadowEnds;         // far end of each cascade; unused ones repeat the last
    vec4 shadowPixels;
    mat4 farShadowMatrix;    // from a camera-relative position to the far shadow map
    vec4 farShadowPixel;     // size of a texel of the far shadow map in metres, 0 for no map
    vec4 viewer;             // w: number of lamps
    vec4 viewForward;        // w: 1 without perspective
    vec4 screen;             // width, height, 1 / width, 1 / height
    vec4 clock;              // game time, real time, length of the frame; w: near plane
    vec4 sunDirection;       // towards the sun; w: cosine of the disc's angular radius
    vec4 sunColor;           // w: fraction of sunlight that reaches into shadows
    vec4 skySun;             // direction around which the sky glows; w: mip levels of the sky's reflection, 0 for none
    vec4 skyTop;
    vec4 skyMiddle;          // w: height of this colour, as the sine of the angle above the horizon
    vec4 skyHorizon;         // w: how dark the shadows of clouds are
    vec4 skySunward;         // colour of the horizon below the sun
    vec4 skySide;            // strength of skySunward in a direction along the horizon: factors of x and z, and a constant
    vec4 skyHalo;            // w: how close to the sun the glow stays
    vec4 ambient[9];         // coefficients of 1, x, y, z, xx, yy, xy, yz, zx of a normal
    vec4 shade[9];           // coefficients of the ambient light in the shade, where eyes adapt to the blue light of the sky
    vec4 fog;                // density, falloff with height, start, limit
    vec4 fogColor;           // w: 1 for squared exponential fog, 2 for exponential fog, 0 for haze
    vec4 viewDetail;         // x: height in the image of 1 m at a distance of 1 m, times the LOD bias; y: 1 / size of a shadow map
    Lamp lamps[16];
    Contact contacts[6];
};

// Camera-relative position from the UV of a pixel and its depth. The sky, at depth 0, counts as very far.
vec3 nearFromDepth(vec2 uv, float depth)
{
    vec4 p = viewInverse * vec4(uv * 2.0 - 1.0, max(depth, 1e-7), 1.0);
    return p.xyz / p.w;
}

// Direction towards the viewer.
vec3 toViewer(vec3 near)
{
    return viewForward.w > 0.5 ? -viewForward.xyz : normalize(-near);
}
