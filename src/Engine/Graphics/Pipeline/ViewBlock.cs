using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// What all shaders of a view know: the viewer, the sun, the air, nearby lamps. The same as the block "View" in view.glsl.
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

    /// <summary>How far each cascade reaches; those that are not there end with the last. 0 for no shadows.</summary>
    public Vector4 ShadowEnds;

    /// <summary>Size of a shadow map's pixel in metres, for each cascade.</summary>
    public Vector4 ShadowPixels;

    /// <summary>The map of <see cref="FarShadows"/>.</summary>
    public Matrix4x4 FarShadowMatrix;

    /// <summary>Size of its pixel in metres; 0 if there is none.</summary>
    public Vector4 FarShadowPixel;

    /// <summary>In the world. The last one is the number of lamps.</summary>
    public Vector4 Position;

    /// <summary>The last one is 1 for a view without perspective.</summary>
    public Vector4 Forward;

    /// <summary>Width, height, and what a pixel is of each.</summary>
    public Vector4 Screen;

    /// <summary>Game time, real time, length of the frame, near plane.</summary>
    public Vector4 Clock;

    /// <summary>Towards the sun; the last one is the size of its disc.</summary>
    public Vector4 SunDirection;

    /// <summary>The last one is the share of it that reaches into shadows.</summary>
    public Vector4 SunColor;

    /// <summary>Towards the place around which the sky glows; the last one is the number of levels of the sky's mirror image, if there is one.</summary>
    public Vector4 SkySun;
    public Vector4 SkyTop;

    /// <summary>The last one is its height, as the sine of the angle above the horizon.</summary>
    public Vector4 SkyMiddle;

    /// <summary>The last one is the share of the sun's light that clouds take where their shadow falls.</summary>
    public Vector4 SkyHorizon;

    /// <summary>The horizon below the sun.</summary>
    public Vector4 SkySunward;

    /// <summary>How much of that a direction along the horizon has: factors of X and Z, and what all have.</summary>
    public Vector4 SkySide;

    /// <summary>The glow around the sun; the last one says how close to it that stays.</summary>
    public Vector4 SkyHalo;
    public AmbientLight Ambient;

    /// <summary>The same as eyes see it in the shade.</summary>
    public AmbientLight Shade;

    /// <summary>Thickness per metre, how quickly it thins out with height, where it begins, the most it may cover.</summary>
    public Vector4 Fog;

    /// <summary>The last one is 1 for <see cref="FogMode.ExponentialSquared"/>, 2 for <see cref="FogMode.Exponential"/>.</summary>
    public Vector4 FogColor;

    /// <summary>How much of the picture's height a metre counts for from a metre away, when forms are chosen; what a pixel is of a shadow map.</summary>
    public Vector4 Detail;
    public Lamps Lights;
    public Contacts GroundContacts;

    /// <summary>See <see cref="GroundContact"/>.</summary>
    public struct Contact
    {
        /// <summary>Relative to the viewer.</summary>
        public Vector4 Place;

        /// <summary>The last ones are half its width and half its length.</summary>
        public Vector4 Right, Forward;

        /// <summary>The place again; the last one is the square of how far from there its shade ends, 0 for no contact.</summary>
        public Vector4 Reach;
    }

    /// <summary>A point or spot light.</summary>
    public struct Lamp
    {
        /// <summary>Relative to the viewer; the last one is the range.</summary>
        public Vector4 Place;

        /// <summary>The last one is the cosine at which a spot has ended, -2 for a point light.</summary>
        public Vector4 Color;

        /// <summary>Where a spot shines; the last one is the cosine at which it begins to fade.</summary>
        public Vector4 Direction;
    }

    [InlineArray(MaxCascades)]
    public struct CascadeMatrices
    {
        private Matrix4x4 _first;
    }

    /// <summary>See <see cref="LightProbe.CopyTo"/>.</summary>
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
