namespace Vantrel.Core;

/// <summary>Radar modes: off; search; single-target track; close combat, which locks the first target ahead; track while scan.</summary>
public enum ERadarWorkMode { Off = 0, SRC = 1, TRK = 2, ACM = 3, TWS = 4 }

/// <summary>Detection methods: plain pulses; pulse Doppler; infrared search and track.</summary>
public enum ERadarSignalMode { Pulse = 0, PD = 1, IRST = 2 }

public enum ERWRThreatType { Search = 0, Lock = 1, Missile = 2 }

/// <summary>A contact on the scope, with its state when it was last detected. In degrees, metres and seconds.</summary>
public sealed class RadarContact
{
    /// <summary>The detected unit; null for chaff.</summary>
    public BaseInitSystem? target;
    /// <summary>Relative to the radar's heading, and from the world's Z axis towards X.</summary>
    public float azimuth;
    public float worldAzimuth;
    public float elevation;
    public float distance;
    /// <summary>Positive if the distance grows.</summary>
    public float radialSpeed;
    /// <summary>0 if the target comes straight at the radar, 180 if it flies away; -1 if it hardly moves.</summary>
    public float aspect = -1;
    public float lastDetectedTime;
    /// <summary>From 0 to 1.</summary>
    public float signalStrength;
    /// <summary>Whether the contact is locked; tracked while scanning; selected for the next lock.</summary>
    public bool isTracked;
    public bool isTWSTracked;
    public bool isPDT;
    public bool isChaffBlip;
}

/// <summary>A warning that a radar illuminates this unit.</summary>
public sealed class RWRThreat
{
    /// <summary>Unit direction towards that radar.</summary>
    public Vector3 direction;
    public ERWRThreatType threatType;
    public BaseInitSystem? source;
    public float timestamp;
}
