using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Adds the nodes and attachments of a vehicle's equipment.
public sealed partial class TankModel
{
    /// <summary>Angle of the open lid in degrees. It leans back, out of the commander's way.</summary>
    private const float LidOpen = 140;

    /// <summary>Angle between straight ahead and each of the commander's hands on the rim, in degrees.</summary>
    private const float HandsApart = 46;

    private static JsonObject Fields(object record) => JsonNode.Parse(RecordJson.Write(record))!.AsObject();

    private void AddEquipment(SceneNode parent, Section section, Vector3 origin)
    {
        foreach ((int number, Equipment part) in section.Equipment.Index())
        {
            SceneNode node = parent.Add(new SceneNode(part.GetType().Name)
            {
                Position = part.At - origin,
                Turn = Vector3.UnitY * ((part as LampGlass)?.Yaw ?? 0),
                Layer = SceneLayers.VehicleRig
            });
            string name = $"{section.Name}-equipment{number}";

            // The moving part is a child node, so that the attachment keeps its position.
            SceneNode moving = part.Shape.Vertices.Count == 0 ? node : node.Add(new SceneNode("Moving") { Layer = SceneLayers.VehicleRig, IsActive = part is not ShipsBell });
            AddLevels(moving, name, part.Shape, Matrix4x4.Identity);
            switch (part)
            {
                case HatchLid lid:
                    AddHatch(node, moving, lid);
                    break;
                case LampGlass lamp:
                    AddLamp(node, name, lamp.Light);
                    break;
                case WaveShield shield:
                    AddWaveShield(node, moving, shield);
                    break;
                case SwingingFlap flap:
                    AddFlap(node, moving, name, flap);
                    break;
                case ShownRounds rounds:
                    AddRounds(node, moving, rounds);
                    break;
                case ShipsBell:
                    AddBell(node, moving);
                    break;
                case AuxiliaryEngine:
                    AddTurbine(node, name);
                    break;
                case ProtectionLauncher launcher:
                    AddProtection(node, moving, name, launcher);
                    break;
                case ScriptedPart scripted:
                    moving.With(nameof(LuaBehaviorMono), _scripts.Component(scripted.Script, _bundle));
                    break;
                case InteriorPlace:
                    Attach(node, nameof(VehicleInteriorAttachmentMonoComponent), "interiorAttachmentSlot",
                        new JsonObject { ["interiorGuid"] = _tank.File.Id, ["interiorTransform"] = node.Reference });
                    break;
            }
        }
    }

    private void AddHatch(SceneNode node, SceneNode moving, HatchLid lid)
    {
        Vector3 rim = lid.Rim - lid.At;
        Attach(node, nameof(VehicleHatchAttachmentMonoComponent), "hatchAttachmentSlot", new JsonObject
        {
            ["hatchRadius"] = lid.Radius,
            ["hatchTransform"] = node.Add("Commander", rim - Vector3.UnitY * HatchPoseJob.RimAboveSlot).Reference,
            ["leftHandSlotTransform"] = Hand("LeftHand", -HandsApart),
            ["rightHandSlotTransform"] = Hand("RightHand", HandsApart),
            ["isSemiOpen"] = lid.Ajar > 0,
            ["activeParts"] = new JsonArray(new JsonObject { ["activePartTransform"] = moving.Reference, ["activeAngle"] = -LidOpen, ["closeAngle"] = -lid.Ajar })
        });

        // The wrist is inside the rim, so that the palm lies on it and the fingers close around its edge.
        string Hand(string name, float yaw) => node.Add(new SceneNode(name)
        {
            Position = rim + Vector3.Transform(new Vector3(0, 0.03f, lid.Radius - 0.072f), Matrices.TurnY(yaw)),
            Turn = new Vector3(0, yaw * 0.75f, 0)
        }).Reference;
    }

    private void AddLamp(SceneNode node, string name, VehicleLightAttachment light)
    {
        JsonObject fields = Fields(light);
        fields["lightTransform"] = node.Reference;
        if (light.lightSizeType == EVehicleLightSizeType.CustomShape)
        {
            Mesh strip = MeshMaker.Make(name, ConvexBody.Box(Vector3.Zero, new Vector3(light.rectSize, 0.012f)).Faces(), Matrix4x4.Identity);
            SceneNode glass = node.Add("Glass", layer: SceneLayers.VehicleRig);
            AddRenderer(glass, _bundle.Add($"{name}.glb", strip), _paint);
            fields["customShapeRenderers"] = new JsonArray(glass.Reference);
        }

        Attach(node, nameof(VehicleLightAttachmentMonoComponent), "lightAttachmentSlot", fields);
    }

    private void AddWaveShield(SceneNode node, SceneNode moving, WaveShield shield) => Attach(node, new JsonObject
    {
        ["$type"] = nameof(VehicleWaveShieldAttachment),
        ["waveShieldTransform"] = moving.Reference,
        ["activateAngle"] = shield.Raised,
        ["angleSpeed"] = 60,
        ["defaultTrans"] = node.Add("DefaultAngle").Reference,
        ["activateTrans"] = node.Add(new SceneNode("ActivateAngle") { Turn = Vector3.UnitX * shield.Raised }).Reference
    });

    private void AddFlap(SceneNode node, SceneNode moving, string name, SwingingFlap flap)
    {
        Quaternion shut = Quaternion.Identity, open = Turn.Euler(flap.Open, 0, 0);
        Keyframes<Quaternion> swing = flap.Cause == EVehicleEventType.OnFired ? new([0, 0.4f, 0.6f, 1.2f, 1.5f], [shut, shut, open, open, shut]) : new([0, 1.2f], [shut, open]);
        var clip = new AnimationClip("Swing", swing.Times[^1]) { Nodes = [new NodeTrack(moving.Name) { Rotation = swing }] };
        node.With(nameof(AnimationPlayer), new JsonObject
        {
            ["clips"] = new JsonArray(_bundle.Add($"{name}-swing.glb", GlbWriter.Write(new GlbModel { Roots = [new GlbNode(moving.Name)], Clips = [clip] })))
        });
        Attach(node, new JsonObject
        {
            ["$type"] = nameof(VehicleAnimationAttachment),
            ["eventType"] = (int)flap.Cause,
            ["animationName"] = clip.Name,
            ["animation"] = node.Reference,
            ["connectGunGuid"] = Mount.GunGuid(0)
        });
    }

    private void AddRounds(SceneNode node, SceneNode moving, ShownRounds rounds) => Attach(node, new JsonObject
    {
        ["$type"] = nameof(VehicleAmmoVisualAttachment),
        ["ammoVisualType"] = (int)(rounds.Muzzle is null ? EVehicleAmmoVisualType.ShowHide : EVehicleAmmoVisualType.FollowBullet),
        ["connectGunGuid"] = Mount.GunGuid(0),
        ["visualModel"] = moving.Reference,
        ["isSpecificFirePoint"] = rounds.Muzzle is not null,
        ["specificFirePointIndex"] = rounds.Muzzle ?? 0
    });

    private void AddBell(SceneNode node, SceneNode moving)
    {
        moving.With(nameof(RigidBody), new JsonObject
        {
            ["mass"] = 12,
            ["angularDrag"] = 0.6f,
            ["centerOfMass"] = SceneNode.Vector(new Vector3(0, -0.24f, 0))
        });
        moving.With(nameof(HingeJoint), new JsonObject { ["useLimits"] = true, ["limits"] = Fields(new JointLimits(-60, 60)) });
        Attach(node, nameof(VehicleJointAttachmentMonoComponent), "jointAttachmentSlot", new JsonObject { ["joint"] = moving.Reference });
    }

    private void AddProtection(SceneNode node, SceneNode moving, string name, ProtectionLauncher launcher)
    {
        var effects = new BulletVFX { weaponProjectileEffect = "Interceptor", hitArmor = "InterceptorBurst" };
        var drive = new TurretParameter { maxTurretAngle = 135, turretDegreesPerSecond = 360 };
        Attach(node, nameof(VehicleApsAttachmentMonoComponent), "apsAttachmentSlot", new JsonObject
        {
            ["apsProfile"] = Fields(launcher.Turns ? new APSProfile() : new APSProfile { coverageAngle = 130 }),
            ["visualProfile"] = new JsonObject { ["isEnabled"] = true, ["interceptProjectileVFX"] = _bundle.Add($"{name}.json", Fields(effects)), ["projectileSpeed"] = 600 },
            ["turretProfile"] = new JsonObject { ["isEnabled"] = launcher.Turns, ["turret"] = moving.Reference, ["turretParameter"] = Fields(drive) },
            ["mountTransform"] = node.Add(new SceneNode("Mount") { Turn = Vector3.UnitY * launcher.Yaw }).Reference,
            ["firePoints"] = new JsonArray([.. launcher.Muzzles.Select((muzzle, number) => (JsonNode)moving.Add($"Muzzle{number}", muzzle).Reference)])
        });
    }

    private void AddTurbine(SceneNode node, string name)
    {
        VehicleEngineSndxSoundData sounds = Sounds.Engine(VehicleType.LT, isTurbine: true, gear: null);
        Attach(node, new JsonObject { ["$type"] = nameof(VehicleEngineSoundAttachment), ["soundData"] = _bundle.Add($"{name}.json", Fields(sounds)) });
    }
}
