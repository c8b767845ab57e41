namespace Vantrel.Core;

/// <summary>The radar of a vehicle that fights aircraft. Distances in metres, angles in degrees.</summary>
public sealed class GroundAARadarData : IRadarData
{
    public bool hasRadar;
    public float maxDetectionRange = 15000;
    public float searchAzimuthHalfAngle = 45;
    public float searchElevationHalfAngle = 30;
    public float scanRate = 60;
    public float acmScanHalfAngle = 15;
    public float acmMaxRange = 8000;
    public float trackConeHalfAngle = 30;
    public float[] displayRanges = [2500, 5000, 10000, 20000];
    public bool canUsePD = true;
    public bool canUseTWS = true;
    public int twsMaxTracks = 4;
    public float pdMinDetectableSpeed = 30;
    public bool hasIRST;
    public float irstDetectionRange = 10000;
    public int chaffCount;
    public float chaffDuration = 8;
    public float chaffDeployCooldown = 0.5f;

    /// <summary>What is lower counts as ground.</summary>
    public float minElevationAngle = 2;

    /// <summary>It looks for ground vehicles.</summary>
    public bool detectGroundTargets;
    public bool isFullRotation;
    public float fullRotationRate = 60;

    public bool CanUsePD => hasRadar && canUsePD;
    public bool CanUseTWS => hasRadar && canUseTWS;

    bool IRadarData.hasRadar => hasRadar;
    float IRadarData.maxDetectionRange => maxDetectionRange;
    float IRadarData.searchAzimuthHalfAngle => searchAzimuthHalfAngle;
    float IRadarData.searchElevationHalfAngle => searchElevationHalfAngle;
    float IRadarData.scanRate => scanRate;
    float IRadarData.acmScanHalfAngle => acmScanHalfAngle;
    float IRadarData.acmMaxRange => acmMaxRange;
    float IRadarData.trackConeHalfAngle => trackConeHalfAngle;
    int IRadarData.twsMaxTracks => twsMaxTracks;
    float IRadarData.pdMinDetectableSpeed => pdMinDetectableSpeed;
    bool IRadarData.hasIRST => hasIRST;
    float IRadarData.irstDetectionRange => irstDetectionRange;
    int IRadarData.chaffCount => chaffCount;
    float IRadarData.chaffDuration => chaffDuration;
    float IRadarData.chaffDeployCooldown => chaffDeployCooldown;
    float[] IRadarData.displayRanges => displayRanges;
}
