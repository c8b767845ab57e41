namespace Vantrel.Core;

public enum EDrowningCheckPointType { CenterOfGravityPoint = 0, CustomPoints = 1 }

public enum EPassiveWaterInteractPointType { CenterOfGravityPoint = 0, CustomPoints = 1 }

/// <summary>Effects of water on a vehicle that cannot swim, and of the vehicle on the water.</summary>
public sealed class PassiveWaterInteractParameter
{
    private const float DefaultSurvivalTime = 10;

    public bool isOverrideMaxDrownSurvivalTime;

    /// <summary>Seconds under water until the vehicle is lost, if this overrides the default.</summary>
    public float overrideMaxDrownSurvivalTime = 5;
    public EDrowningCheckPointType drowningCheckPointType;

    /// <summary>Paths of points in the model.</summary>
    public List<string> drowningCheckPointPaths = [];
    public List<PassiveWaterInteractSpherePoint> interactSpherePoints = [];
    public float drag = 0.75f;

    /// <summary>Seconds under water until the vehicle is lost.</summary>
    public float GetMaxDrownSurvivalTime() => isOverrideMaxDrownSurvivalTime ? overrideMaxDrownSurvivalTime : DefaultSurvivalTime;
}

/// <summary>A sphere that displaces water.</summary>
public sealed class PassiveWaterInteractSpherePoint
{
    public EPassiveWaterInteractPointType interactPointType;
    public List<string> interactPointPaths = [];
    public float radius = 3;
    public float maxVelocity = 30;
    public float maxInteractStrength = 5;

    /// <summary>Strength of the effect over the speed, which is a fraction of <see cref="maxVelocity"/>.</summary>
    public AnimationCurve velocityInteractStrengthCurve = AnimationCurve.Line(0, 0, 1, 1);
}
