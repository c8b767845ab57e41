namespace Vantrel.Core;

/// <summary>A smoke grenade that is about to be thrown.</summary>
public struct ThrowSmokeParameter
{
    public BaseInitSystem? Vehicle;
    public Vector3 Position;

    /// <summary>Level, and of length 1.</summary>
    public Vector3 Direction;
    public Vector3 InheritVelocity;

    /// <summary>How far it flies on level ground.</summary>
    public float Distance;

    /// <summary>These two are those of the cloud that it makes. Without a duration it makes none.</summary>
    public float Duration;
    public float Scale;
}

/// <summary>A cloud of smoke that is about to be laid.</summary>
public struct CreateSmokeParameter
{
    /// <summary>Who laid it, if that is known.</summary>
    public BaseInitSystem? Vehicle;
    public Vector3 Position;

    /// <summary>It looks so many seconds old already.</summary>
    public float Time;
    public float Duration;

    /// <summary>1 is a radius of 25 metres.</summary>
    public float Scale;
}
