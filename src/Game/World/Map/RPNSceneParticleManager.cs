/*
 * Moves one particle object along with a target that is chosen anew whenever the local player's
 * unit spawns; the spawn event sets the target, and each frame copies its position.
 */
namespace Vantrel.Core;

/// <summary>Keeps snow or dust around the player, unless the player flies.</summary>
public sealed class RPNSceneParticleManager : SceneComponent
{
    public SceneObject? vehicleParticle;

    public static RPNSceneParticleManager? Instance { get; private set; }

    public Transform? target { get; private set; }

    /// <summary>Listens for new units of the player.</summary>
    public void Bind()
    {
        // Removing first keeps repeated calls from registering the listener twice.
        GameEventManager.OnNewVehicleSpawned.RemoveListener(Follow);
        GameEventManager.OnNewVehicleSpawned.AddListener(Follow);
    }

    protected override void OnCreated()
    {
        Instance = this;
        Bind();
    }

    protected override void OnFrame(float dt)
    {
        // Without a live target the particles stay where they last were.
        if (target is { Object.IsGone: false })
            vehicleParticle?.Transform.Position = target.Position;
    }

    protected override void OnRemoved()
    {
        GameEventManager.OnNewVehicleSpawned.RemoveListener(Follow);
        // A newer instance may have taken over the field already, and must stay.
        if (Instance == this)
            Instance = null;
    }

    private void Follow(BaseInitSystem unit)
    {
        if (!unit.IsLocalPlayer())
            return;

        // Other units, or a vehicle without a player camera, clear the previous target.
        target = unit switch
        {
            VehicleInitSystem vehicle => vehicle.vehicleComponents.playerCamera?.CameraTransform,
            FPS.ArmyInitSystem => unit.CameraFollowTarget,
            _ => null
        };
    }
}
