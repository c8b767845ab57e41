namespace Vantrel.Core;

/// <summary>What a radar can do, on the ground or in the air. Metres, degrees and seconds.</summary>
public abstract class IRadarData
{
    public bool hasRadar;
    public float maxDetectionRange;

    /// <summary>Half the width and half the height of what it searches, and how fast it sweeps.</summary>
    public float searchAzimuthHalfAngle;
    public float searchElevationHalfAngle;
    public float scanRate;

    /// <summary>Within this cone and range it can lock by itself on whatever comes first.</summary>
    public float acmScanHalfAngle = 15;
    public float acmMaxRange;

    /// <summary>Within this it holds a lock.</summary>
    public float trackConeHalfAngle = 30;

    /// <summary>The scales of its scope.</summary>
    public float[] displayRanges = [];

    /// <summary>So many it follows while it searches on.</summary>
    public int twsMaxTracks;

    /// <summary>By the Doppler effect it sees only what comes or goes so fast.</summary>
    public float pdMinDetectableSpeed;

    /// <summary>It also has an eye for heat, which gives no warning.</summary>
    public bool hasIRST;
    public float irstDetectionRange;
    public int chaffCount;
    public float chaffDuration = 8;
    public float chaffDeployCooldown = 0.5f;

    public abstract bool CanUsePD { get; }
    public abstract bool CanUseTWS { get; }
}
