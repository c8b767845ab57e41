namespace Vantrel.Core;

/// <summary>Sky, sun, light and haze at one hour of the day. All colours are linear radiance, and may exceed 1.</summary>
public record struct SkyGradientKeyframe
{
    /// <summary>From 0 to 24.</summary>
    public float hour;

    /// <summary>The sky straight above.</summary>
    public Vector3 zenith;

    /// <summary>The sky at the height of <see cref="zenithTransitionPos"/>.</summary>
    public Vector3 zenithTransition;
    public Vector3 horizon;

    /// <summary>The horizon below a low sun.</summary>
    public Vector3 horizonSun;

    /// <summary>Height of <see cref="zenithTransition"/>, as the sine of the angle above the horizon.</summary>
    public float zenithTransitionPos;

    /// <summary>Brightness of the whole sky.</summary>
    public float skyHdr;
    public Vector3 sunDisc;
    public Vector3 sunHalo;
    public float sunHaloIntensity;

    /// <summary>Exponent of the halo: a higher one keeps it closer to the sun.</summary>
    public float sunHaloPower;

    /// <summary>Light of the sun or moon that casts the shadows.</summary>
    public Vector3 lightColor;
    public float lightIntensity;
    public Vector3 fogColor;
    public float fogDensity;

    /// <summary>From 0 to 1.</summary>
    public float starIntensity;

    /// <summary>Clouds where light falls on them, in between, and in their own shadow.</summary>
    public Vector3 cloudBase;
    public Vector3 cloudMid;
    public Vector3 cloudShadow;

    public static SkyGradientKeyframe Lerp(in SkyGradientKeyframe a, in SkyGradientKeyframe b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return new SkyGradientKeyframe
        {
            hour = float.Lerp(a.hour, b.hour, t),
            zenith = Vector3.Lerp(a.zenith, b.zenith, t),
            zenithTransition = Vector3.Lerp(a.zenithTransition, b.zenithTransition, t),
            horizon = Vector3.Lerp(a.horizon, b.horizon, t),
            horizonSun = Vector3.Lerp(a.horizonSun, b.horizonSun, t),
            zenithTransitionPos = float.Lerp(a.zenithTransitionPos, b.zenithTransitionPos, t),
            skyHdr = float.Lerp(a.skyHdr, b.skyHdr, t),
            sunDisc = Vector3.Lerp(a.sunDisc, b.sunDisc, t),
            sunHalo = Vector3.Lerp(a.sunHalo, b.sunHalo, t),
            sunHaloIntensity = float.Lerp(a.sunHaloIntensity, b.sunHaloIntensity, t),
            sunHaloPower = float.Lerp(a.sunHaloPower, b.sunHaloPower, t),
            lightColor = Vector3.Lerp(a.lightColor, b.lightColor, t),
            lightIntensity = float.Lerp(a.lightIntensity, b.lightIntensity, t),
            fogColor = Vector3.Lerp(a.fogColor, b.fogColor, t),
            fogDensity = float.Lerp(a.fogDensity, b.fogDensity, t),
            starIntensity = float.Lerp(a.starIntensity, b.starIntensity, t),
            cloudBase = Vector3.Lerp(a.cloudBase, b.cloudBase, t),
            cloudMid = Vector3.Lerp(a.cloudMid, b.cloudMid, t),
            cloudShadow = Vector3.Lerp(a.cloudShadow, b.cloudShadow, t)
        };
    }
}
