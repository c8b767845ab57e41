using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Uniform block of a view, for all shaders: the viewer, the sun, the atmosphere, nearby lamps. Must match the block "View" in view.glsl.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
internal struct ViewBlock
{
    public const int MaxCascades = 4;
    public const int MaxLamps = 16;
    public const int MaxContacts = 6;
    public const int AmbientFactors = 9;

    public Matrix4x4 Matrix;
    public Matrix4x4 Inverse;
    public CascadeMatrices ShadowMatrices;

    /// <summary>Far end of each cascade. Unused cascades repeat the last one; 0 for no shadows.</summary>
    public Vector4 ShadowEnds;

    /// <summary>Size of a shadow map's texel in metres, for each cascade.</summary>
    public Vector4 ShadowPixels;

    /// <summary>Matrix from camera-relative positions to the map of <see cref="FarShadows"/>.</summary>
    public Matrix4x4 FarShadowMatrix;

    /// <summary>Size of a texel of the far shadow map in metres; 0 if there is no map.</summary>
    public Vector4 FarShadowPixel;

    /// <summary>Position of the viewer in the world. W is the number of lamps.</summary>
    public Vector4 Position;

    /// <summary>Direction of the view. W is 1 for a view without perspective.</summary>
    public Vector4 Forward;

    /// <summary>Width and height in pixels, then 1 / width and 1 / height.</summary>
    public Vector4 Screen;

    /// <summary>Game time, real time, length of the frame, near plane.</summary>
    public Vector4 Clock;

    /// <summary>Direction towards the sun. W is the cosine of its disc's angular radius.</summary>
    public Vector4 SunDirection;

    /// <summary>W is the fraction of sunlight that reaches into shadows.</summary>
    public Vector4 SunColor;

    /// <summary>Direction around which the sky glows. W is the number of mip levels of the sky's reflection, 0 without one.</summary>
    public Vector4 SkySun;
    public Vector4 SkyTop;

    /// <summary>W is the height of this colour in the sky, as the sine of the angle above the horizon.</summary>
    public Vector4 SkyMiddle;

    /// <summary>W is the fraction of sunlight that clouds take where their shadow falls.</summary>
    public Vector4 SkyHorizon;

    /// <summary>Colour of the horizon below the sun.</summary>
    public Vector4 SkySunward;

    /// <summary>Strength of <see cref="SkySunward"/> in a direction along the horizon: factors of X and Z, and a constant.</summary>
    public Vector4 SkySide;

    /// <summary>Colour of the glow around the sun. W says how close to the sun the glow stays.</summary>
    public Vector4 SkyHalo;
    public AmbientLight Ambient;

    /// <summary>Ambient light in the shade, where eyes adapt to the blue light of the sky.</summary>
    public AmbientLight Shade;

    /// <summary>Density per metre, falloff with height, distance at which the fog begins, greatest opacity.</summary>
    public Vector4 Fog;

    /// <summary>W is 1 for <see cref="FogMode.ExponentialSquared"/>, 2 for <see cref="FogMode.Exponential"/>.</summary>
    public Vector4 FogColor;

    /// <summary>
    /// X is the height in the image of 1 m at a distance of 1 m, times the LOD bias, for shaders that choose LODs. Y is 1 / size of a shadow
    /// map.
    /// </summary>
    public Vector4 Detail;
    public Lamps Lights;
    public Contacts GroundContacts;

    /// <summary>See <see cref="GroundContact"/>.</summary>
    public struct Contact
    {
        /// <summary>Camera-relative position.</summary>
        public Vector4 Place;

        /// <summary>Axes of the box. W is half its width in the first, and half its length in the second.</summary>
        public Vector4 Right, Forward;

        /// <summary>
        /// The camera-relative position again. W is the square of a distance beyond which there is no shade, 0 for no contact.
        /// </summary>
        public Vector4 Reach;
    }

    /// <summary>A point or spot light.</summary>
    public struct Lamp
    {
        /// <summary>Camera-relative position. W is the range.</summary>
        public Vector4 Place;

        /// <summary>W is the cosine of the angle at which a spot light ends; -2 for a point light.</summary>
        public Vector4 Color;

        /// <summary>Direction of a spot light. W is the cosine of the angle at which it begins to fade.</summary>
        public Vector4 Direction;
    }

    [InlineArray(MaxCascades)]
    public struct CascadeMatrices
    {
        private Matrix4x4 _first;
    }

    /// <summary>Coefficients of ambient light, as <see cref="LightProbe.CopyTo"/> writes them.</summary>
    [InlineArray(AmbientFactors)]
    public struct AmbientLight
    {
        private Vector4 _first;
    }

    [InlineArray(MaxLamps)]
    public struct Lamps
    {
        private Lamp _first;
    }

    [InlineArray(MaxContacts)]
    public struct Contacts
    {
        private Contact _first;
    }
}
