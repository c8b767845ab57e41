namespace Vantrel.Core;

public enum EVehicleLightType { LowBeam = 0, HighBeam = 1, LeftBlinker = 2, RightBlinker = 3, PositionLight = 4, BrakeLight = 5, ReverseLight = 6 }

public enum EVehicleLightSizeType { Circle = 0, RectSmall = 1, RectMiddle = 2, RectLarge = 3, HalfCircle = 4, CustomShape = 99 }

/// <summary>One lamp of a vehicle: an emissive surface, which does not illuminate anything.</summary>
public sealed class VehicleLightAttachment : SpecificVehicleAttachment
{
    /// <summary>Position of the light, which shines along the Z axis.</summary>
    public Transform? lightTransform;

    public EVehicleLightSizeType lightSizeType;

    /// <summary>The glowing renderers, if the model has its own shape for the light.</summary>
    public MeshRenderer[] customShapeRenderers = [];

    public EVehicleLightType lightType;

    /// <summary>Size of a round light, and width and height of a rectangular one, in world space.</summary>
    public float radiusSize = 1;

    public Vector2 rectSize = Vector2.One;

    /// <summary>Colours of the glass and of the light; the latter may be HDR.</summary>
    public Color baseColor = Color.White, emissionColor = Color.White;

    /// <summary>Whether the dark glass is visible while the light is off.</summary>
    public bool isAlwaysVisible = true;

    public bool isBlinker;

    /// <summary>Flashes per second, and the fraction of the time in which the light is dark.</summary>
    public float blinkerFrequency = 1, blinkerStep = 0.5f;

    public bool isAutoNaming = true;

    /// <summary>The light's counterpart on the other side; see <see cref="MirrorLight"/>.</summary>
    public AbstractVehicleAttachmentMonoComponent? mirrorLightCom;

    public bool isMirrorTransform = true;

    [NotStored] public VehicleLightAttachmentComponent? Component;

    /// <summary>For authoring tools: makes the counterpart a mirror image of this light.</summary>
    public void MirrorLight()
    {
        if (mirrorLightCom?.attachmentSlot.GetAttachment() is not VehicleLightAttachment twin)
            return;

        if (isMirrorTransform && lightTransform is { Position: var position, Rotation: var turn })
            twin.lightTransform?.SetPose(position with { X = -position.X }, turn with { X = -turn.X, W = -turn.W });
        twin.lightType = lightType switch
        {
            EVehicleLightType.LeftBlinker => EVehicleLightType.RightBlinker,
            EVehicleLightType.RightBlinker => EVehicleLightType.LeftBlinker,
            _ => lightType
        };
        (twin.lightSizeType, twin.radiusSize, twin.rectSize) = (lightSizeType, radiusSize, rectSize);
        (twin.baseColor, twin.emissionColor, twin.isAlwaysVisible) = (baseColor, emissionColor, isAlwaysVisible);
        (twin.isBlinker, twin.blinkerFrequency, twin.blinkerStep, twin.isAutoNaming) = (isBlinker, blinkerFrequency, blinkerStep, isAutoNaming);
    }

    public override string GetPackageName() => "com.Velmora.Light";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleLightAttachmentComponent, VehicleLightAttachmentComponentConfig>(new(this));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public sealed class VehicleLightAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleLightAttachment>;

public sealed class VehicleLightAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleLightAttachmentSlot lightAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => lightAttachmentSlot;
}

/// <summary>Sits on the root of each template of an emissive surface.</summary>
public sealed class VehicleLightMonoComponent : SceneComponent
{
    public MeshRenderer[] meshRenderers = [];
}
