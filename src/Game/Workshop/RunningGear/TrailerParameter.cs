namespace Vantrel.Core.Data;

/// <summary>How a trailer is attached and rolls. Angles are the limits of the hitch.</summary>
public sealed class TrailerParameter
{
    /// <summary>In kilograms.</summary>
    public float mass = 3000;
    public float drag = 0.1f;
    public float angularDrag = 0.2f;
    public Vector3 axis = Vector3.UnitY;
    public float lowAngularXLimit = -120;
    public float highAngularXLimit = 120;
    public float angularYLimit = 10;
    public float angularZLimit = 10;
    public float brakeTorque = 500;

    /// <summary>Maximum distance for attaching the trailer again, in metres.</summary>
    public float reattachMaxDistance = 2;

    public TrailerParameter Clone() => (TrailerParameter)MemberwiseClone();
}
