namespace Vantrel.Core;

/// <summary>Describes the throw of a smoke grenade.</summary>
public struct ThrowSmokeParameter
{
    public BaseInitSystem? Vehicle;
    public Vector3 Position;

    /// <summary>Horizontal unit vector.</summary>
    public Vector3 Direction;
    public Vector3 InheritVelocity;

    /// <summary>Distance that the grenade flies on level ground, if thrown from a standstill.</summary>
    public float Distance;

    /// <summary>Duration and scale of the cloud. Without a duration there is none.</summary>
    public float Duration;
    public float Scale;
}

/// <summary>Describes a new cloud of smoke.</summary>
public struct CreateSmokeParameter
{
    /// <summary>The unit that laid the smoke. Without it, the cloud is not reported to the server.</summary>
    public BaseInitSystem? Vehicle;
    public Vector3 Position;

    /// <summary>Age in seconds that the cloud starts with.</summary>
    public float Time;
    public float Duration;

    /// <summary>1 is a radius of 25 metres.</summary>
    public float Scale;
}
