namespace Vantrel.Core.FPS;

/// <summary>Settings of soldiers' movement, in metres, seconds and degrees.</summary>
[StoredName("ArmyMovementConfig")]
public sealed class ArmyMovementConfig : RecordAsset
{
    /// <summary>In m/s². With real gravity, jumps would feel like those on the moon.</summary>
    public float gravity = 22;

    /// <summary>Fraction of <see cref="acceleration"/> that applies in the air.</summary>
    public float airControl = 0.25f;

    /// <summary>Layers that block standing up, and whose slope a slide follows.</summary>
    public int groundMask = ~0;

    public float forwardSpeed = 4.2f;
    public float backSpeed = 3;
    public float sideSpeed = 4;

    /// <summary>Smoothing rates (1/s) on the ground: of a soldier who moves, and of a crouched one who stops.</summary>
    public float acceleration = 15;
    public float damping = 18;

    public float runSpeed = 6.5f;
    public JumpConfig jump = new();
    public float crouchHeight = 1;
    public float crouchSpeedMult = 0.48f;

    /// <summary>Stored in files, but unused: the capsule changes at once.</summary>
    public float crouchTransitionTime = 0.2f;
    public SlideConfig slide = new();

    public sealed class JumpConfig
    {
        public float height = 1.3f;

        /// <summary>Stored in files, but unused: a soldier may jump again as soon as he lands.</summary>
        public float cooldown = 0.15f;

        /// <summary>Seconds in which he can still jump after he has begun to count as falling.</summary>
        public float coyoteTime = 0.2f;
    }

    public sealed class SlideConfig
    {
        /// <summary>Initial speed, as a multiple of <see cref="runSpeed"/>.</summary>
        public float speedFactor = 1.5f;

        /// <summary>
        /// Accelerations in m/s²: one that always applies, those per 90° of slope, and, after the speed at which the slide ends,
        /// that of a head-on hit on a wall.
        /// </summary>
        public float baseDeceleration = -2;
        public float downhillFactor = 2.5f;
        public float uphillFactor = -3.5f;
        public float exitSpeed = 0.15f;
        public float hitFactor = -4;
        public float maxDuration = 2;

        /// <summary>Minimum time from the start of one slide to that of the next.</summary>
        public float cooldown = 0.5f;

        /// <summary>In degrees: slopes steeper than the first angle count as that angle; slopes flatter than the second have no effect.</summary>
        public float maxGradient = 40;
        public float deadZone = 5;

        /// <summary>Vertical speed in m/s that keeps a sliding soldier on the slope.</summary>
        public float groundPress = -6;
    }
}
