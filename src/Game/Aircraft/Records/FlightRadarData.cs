namespace Vantrel.Core;

public enum EFlightRadarType { PulseOnly = 0, PulseDoppler = 1, PulseDopplerAdvanced = 2 }

/// <summary>The radar in the nose of an aircraft. <see cref="IRadarData"/> explains the values.</summary>
public sealed class FlightRadarData : IRadarData
{
    public bool hasRadar;
    public EFlightRadarType radarType;
    public float maxDetectionRange = 80000;
    public float searchAzimuthHalfAngle = 60;
    public float searchElevationHalfAngle = 5;
    public float scanRate = 80;
    public float acmScanHalfAngle = 15;
    public float acmMaxRange = 10000;
    public float trackConeHalfAngle = 30;
    public float[] displayRanges = [10000, 20000, 40000, 80000];
    public int twsMaxTracks = 8;
    public float pdMinDetectableSpeed = 60;

    /// <summary>The share of an echo that a pulse radar loses against the ground.</summary>
    public float lookDownPenalty = 0.8f;
    public bool hasIRST;
    public float irstDetectionRange = 20000;
    public int chaffCount = 30;
    public float chaffDuration = 8;
    public float chaffDeployCooldown = 0.5f;

    public bool CanUsePD => hasRadar && radarType > EFlightRadarType.PulseOnly;
    public bool CanUseTWS => hasRadar && radarType > EFlightRadarType.PulseDoppler;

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
