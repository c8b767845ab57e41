namespace Vantrel.Core;

/// <summary>Parameters of an anti-aircraft radar.</summary>
public sealed class GroundAARadarData : IRadarData
{
    public bool canUsePD = true;
    public bool canUseTWS = true;

    /// <summary>In degrees. Lower targets count as ground.</summary>
    public float minElevationAngle = 2;

    /// <summary>Whether the radar also detects targets near the ground.</summary>
    public bool detectGroundTargets;
    public bool isFullRotation;
    public float fullRotationRate = 60;

    public GroundAARadarData()
    {
        maxDetectionRange = 15000;
        (searchAzimuthHalfAngle, searchElevationHalfAngle, scanRate) = (45, 30, 60);
        acmMaxRange = 8000;
        displayRanges = [2500, 5000, 10000, 20000];
        (twsMaxTracks, pdMinDetectableSpeed, irstDetectionRange) = (4, 30, 10000);
    }

    public override bool CanUsePD => hasRadar && canUsePD;
    public override bool CanUseTWS => hasRadar && canUseTWS;
}
