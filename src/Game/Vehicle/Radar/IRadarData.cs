namespace Vantrel.Core;

/// <summary>Parameters of a radar, on the ground or in the air. In metres, degrees and seconds.</summary>
public abstract class IRadarData
{
    public bool hasRadar;
    public float maxDetectionRange;

    /// <summary>Half-angles of the search sector, and the speed of the sweep.</summary>
    public float searchAzimuthHalfAngle;
    public float searchElevationHalfAngle;
    public float scanRate;

    /// <summary>Cone and range of close-combat mode, which locks the first target automatically.</summary>
    public float acmScanHalfAngle = 15;
    public float acmMaxRange;

    /// <summary>Half-angle of the cone in which a lock can be held.</summary>
    public float trackConeHalfAngle = 30;

    /// <summary>Selectable ranges of the scope.</summary>
    public float[] displayRanges = [];

    /// <summary>Maximum number of contacts that are tracked while scanning.</summary>
    public int twsMaxTracks;

    /// <summary>Minimum radial speed of a target in pulse-Doppler mode.</summary>
    public float pdMinDetectableSpeed;

    /// <summary>Whether the radar has infrared search and track, which causes no warnings.</summary>
    public bool hasIRST;
    public float irstDetectionRange;
    public int chaffCount;
    public float chaffDuration = 8;
    public float chaffDeployCooldown = 0.5f;

    public abstract bool CanUsePD { get; }
    public abstract bool CanUseTWS { get; }
}
