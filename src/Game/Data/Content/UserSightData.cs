using CustomAttributes;

namespace Vantrel.Core;

/// <summary>A gun sight: centre lines, range scales, lines, circles, texts and pictures.</summary>
[StoredName("UserSightData")]
[ObjectCreation(typeof(UserSightData))]
public sealed class UserSightData : RecordAsset
{
    [Stored] private LocalizedName _displayName = new();
    public string guid = "";
    public Thousandth thousandth;
    public bool drawCentralLineVert = true;
    public bool drawCentralLineHorz = true;
    public float centralLineVertThickness = 3;
    public float centralLineHorzThickness = 3;
    public Ballistic[] ballistics = [];
    public LineThousandth[] lineThousandths = [];
    public Line[] lines = [];
    public Circle[] circles = [];
    public UIText[] uiTexts = [];
    public UIImage[] uiImages = [];

    /// <summary>Whether the range marks are arranged on a circle.</summary>
    public bool circleMode;
    public float radialAngle = 180;
    public float initialRadialAngle = 90;
    public bool drawCircleLines = true;
    public float circleEdge = 0.7f;
    public float circleTextOffSet = 0.05f;
    public float circleNotchOffSet = 0.025f;
    public VehicleFireCrossEffectData? overrideFireCrossEffectData;

    public LocalizedName DisplayName { init => _displayName = value; }

    /// <summary>One unit of the sight's marks as a fraction of a full turn.</summary>
    public float ThousandthScale() => thousandth switch
    {
        Thousandth.USSR => 1f / 6000,
        Thousandth.NATO => 1f / 6400,
        _ => 0.00015915964f
    };

    public string GetDisplayName() => _displayName.GetDisplayName() is { Length: > 0 } name ? name : Name;

    public string GetGuid() => guid.Length > 0 ? guid : Name;

    /// <summary>The unit of angular marks: armies divide the circle differently.</summary>
    public enum Thousandth { USSR = 0, NATO = 1, REAL = 2 }

    /// <summary>Range marks, whose positions follow from the shell's trajectory, and lead marks.</summary>
    public sealed class Ballistic
    {
        public float defaultGravity = 9.8f;

        /// <summary>Whether the loaded shell's gravity replaces the default value.</summary>
        public bool dynamicGravity = true;
        public float defaultVelocity = 1430;
        public bool dynamicVelocity = true;

        /// <summary>Marks for ranges in metres, with their numbers as labels.</summary>
        public CrosshairDistance[] crosshairDistances = [];
        public float horzOffSet;
        public float textHorzOffSet;
        public float textVertOffSet;

        /// <summary>Lead marks, in mils.</summary>
        public CrosshairDistance[] crosshairHorRanges = [];
        public float crosshairHorRangeVertOffSet;
        public float textHorRangeVertOffSet;
        public bool drawCircle = true;

        public struct CrosshairDistance
        {
            public int range;
            public float number;
            public float notchSize;
        }
    }

    public sealed class Line
    {
        public Vector2[] points = [];
        public float thickness = 2;
        public bool isRelativeSize;
        public bool isOverrideColor;
        public Color color = new(0, 0, 0);
    }

    /// <summary>A line on the screen, shifted sideways by an angle.</summary>
    public sealed class LineThousandth
    {
        public Vector2[] points = [];
        public float range;
        public float thickness = 2;
        public bool isOverrideColor;
        public Color color = new(0, 0, 0);
    }

    public sealed class Circle
    {
        public float radius;
        public Vector2 pos;
        public float thickness = 2;
        public bool isOverrideColor;
        public Color color = new(0, 0, 0);
        public bool isFill = true;
    }

    public sealed class UIText
    {
        public string text = "";
        public Vector2 pos;
        public Color color = new(1, 1, 1);
        public Vector2 size;
        public ETextAnchor textAlignment;
        public FileAsset? overrideFont;
        public InstanceLuaBehaviorConfig[] imgLuaBehaviors = [];
    }

    public sealed class UIImage
    {
        public Texture? img;
        public Color color = new(1, 1, 1);
        public Vector2 pos;
        public Vector2 size = new(50, 50);
        public InstanceLuaBehaviorConfig[] imgLuaBehaviors = [];
    }
}

/// <summary>Alignment of a text in its box.</summary>
public enum ETextAnchor
{
    UpperLeft = 0, UpperCenter = 1, UpperRight = 2, MiddleLeft = 3, MiddleCenter = 4, MiddleRight = 5,
    LowerLeft = 6, LowerCenter = 7, LowerRight = 8
}

/// <summary>The vignette of a gun sight, from the strongest zoom to the weakest.</summary>
[StoredName("VehicleFireCrossEffectData")]
[ObjectCreation(typeof(VehicleFireCrossEffectData))]
public sealed class VehicleFireCrossEffectData : ToolBarScriptableObject
{
    public float minFov = 1.25f;
    public float minIntensity = 0.4f;
    public float maxFov = 20;
    public float maxIntensity = 0.8f;

    /// <summary>Softness of the vignette's edge.</summary>
    public float isSmoothness = 0.2f;
    public bool isRounded = true;
    public bool isStaticSightRect = true;
}
