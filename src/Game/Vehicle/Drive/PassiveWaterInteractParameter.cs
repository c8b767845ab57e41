namespace Vantrel.Core;

public enum EDrowningCheckPointType { CenterOfGravityPoint = 0, CustomPoints = 1 }

public enum EPassiveWaterInteractPointType { CenterOfGravityPoint = 0, CustomPoints = 1 }

/// <summary>What water does to a vehicle that is no ship, and the vehicle to the water.</summary>
public sealed class PassiveWaterInteractParameter
{
    private const float DefaultSurvivalTime = 10;

    public bool isOverrideMaxDrownSurvivalTime;

    /// <summary>Seconds under water.</summary>
    public float overrideMaxDrownSurvivalTime = 5;
    public EDrowningCheckPointType drowningCheckPointType;

    /// <summary>Places inside the model.</summary>
    public List<string> drowningCheckPointPaths = [];
    public List<PassiveWaterInteractSpherePoint> interactSpherePoints = [];
    public float drag = 0.75f;

    /// <summary>Seconds under water until the vehicle is lost.</summary>
    public float GetMaxDrownSurvivalTime() => isOverrideMaxDrownSurvivalTime ? overrideMaxDrownSurvivalTime : DefaultSurvivalTime;
}

/// <summary>A ball that pushes the water away.</summary>
public sealed class PassiveWaterInteractSpherePoint
{
    public EPassiveWaterInteractPointType interactPointType;
    public List<string> interactPointPaths = [];
    public float radius = 3;
    public float maxVelocity = 30;
    public float maxInteractStrength = 5;

    /// <summary>By the share of the top speed.</summary>
    public AnimationCurve velocityInteractStrengthCurve = AnimationCurve.Line(0, 0, 1, 1);
}
