namespace Vantrel.Core;

/// <summary>What a radar can do, on the ground or in the air. Metres, degrees and seconds.</summary>
public interface IRadarData
{
    bool hasRadar { get; }
    float maxDetectionRange { get; }
    /// <summary>Half the width and half the height of what it searches, and how fast it sweeps.</summary>
    float searchAzimuthHalfAngle { get; }
    float searchElevationHalfAngle { get; }
    float scanRate { get; }
    /// <summary>Within this cone and range it can lock by itself on whatever comes first.</summary>
    float acmScanHalfAngle { get; }
    float acmMaxRange { get; }
    /// <summary>Within this it holds a lock.</summary>
    float trackConeHalfAngle { get; }
    /// <summary>So many it follows while it searches on.</summary>
    int twsMaxTracks { get; }
    /// <summary>By the Doppler effect it sees only what comes or goes so fast.</summary>
    float pdMinDetectableSpeed { get; }
    /// <summary>It also has an eye for heat, which gives no warning.</summary>
    bool hasIRST { get; }
    float irstDetectionRange { get; }
    int chaffCount { get; }
    float chaffDuration { get; }
    float chaffDeployCooldown { get; }
    /// <summary>The scales of its scope.</summary>
    float[] displayRanges { get; }
    bool CanUsePD { get; }
    bool CanUseTWS { get; }
}
