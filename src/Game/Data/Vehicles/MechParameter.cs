namespace Vantrel.Core;

/// <summary>Parameters of a mech, which walks and may also fly.</summary>
public sealed class MechParameter
{
    public bool isMech;
    public float timeToFullyTurn = 0.5f;
    public bool overridePlayWalkClip;
    public bool hasWalkSoundEvent;
    public bool hasWalkParticle;
    public float walkParticleYOffset;
    public bool isOverrideWalkParticle;

    /// <summary>Names of pooled effects.</summary>
    public string[] overrideWalkParticles = [];
    public bool isFlyable;
    public bool hasFlyAnimation;
    public float flyVelocity = 5;

    /// <summary>Minimum seconds between a take-off and a landing.</summary>
    public float modeToggleDuration = 1;
    public float flyUpwardVelocity = 5;
    public float flyDownwardVelocity = 5;
    public float maxFlyHeight = 15;
    public float flyDrag = 0.5f;
    public float flyAngularVelocity = 135;
    public SceneObject? fireBurstVFX;

    /// <summary>Seconds of thrust before the mech has to recharge.</summary>
    public float fuelTime = 15;
    public float chargeCDTime = 5;

    public MechParameter Clone() => (MechParameter)MemberwiseClone();
}
