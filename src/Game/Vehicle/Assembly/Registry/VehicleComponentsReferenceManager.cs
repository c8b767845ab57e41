namespace Vantrel.Core;

/// <summary>
/// Sits on the model of a ground vehicle or ship and references its parts by their function.
/// Filled in by the content builder or, for a player's design, from its parts.
/// </summary>
public sealed class VehicleComponentsReferenceManager : SceneComponent
{
    /// <summary>Parent of the tracks.</summary>
    public SceneObject? VehicleDynamics;

    /// <summary>The model's own tracks, shown if there are no tracks with links.</summary>
    public SceneObject? LeftTrack;
    public SceneObject? RightTrack;

    /// <summary>Inactive template of a link. Links named in the vehicle's parameters take precedence.</summary>
    public SceneObject? TrackLink;
    public List<Transform> RightWheels = [];
    public List<Transform> LeftWheels = [];

    /// <summary>Wheels that do not touch the ground: sprocket, idler and return rollers.</summary>
    public List<Transform> RightUpperWheels = [];
    public List<Transform> LeftUpperWheels = [];

    /// <summary>The main point at which bots aim.</summary>
    public SceneObject? BotPoint;
    public SceneObject? CenterOfGravity;
    public SceneObject? MainCameraFollowTarget;
    public SceneObject? MainCameraGunner;
    public SceneObject? TurretSceneNode;

    /// <summary>The part that elevates.</summary>
    public SceneObject? GunSceneNode;

    /// <summary>The part that recoils.</summary>
    public SceneObject? GunDymSceneNode;

    /// <summary>The muzzle.</summary>
    public SceneObject? FFPoint;
    public SceneObject? EffectStart;

    /// <summary>The point where recoil acts, and the body on which it acts.</summary>
    public SceneObject? FireForceFeedbackPoint;
    public RigidBody? mainTFAttachedRigdody;
    public RigidBody? VehiclePhysic;
    public SceneObject? EngineSmoke;
    public SceneObject? EngineSound;

    /// <summary>The armour plates. If the list is empty, all plates of the model are used.</summary>
    public List<HitBox> HitBoxs = [];
    public List<InternalModule> InternalModules = [];

    /// <summary>The visible parts. If the list is empty, all renderers of the model are used.</summary>
    public List<MeshRenderer> renderers = [];
    public List<Collider> colliders = [];

    /// <summary>Additional turrets, in the order of the vehicle's data.</summary>
    public List<FireSystemTransform> mutiTurretTrans = [];
    public List<SimpleFireSystemTransform> simpleFireSystemTransforms = [];

    /// <summary>Additional muzzles of guns.</summary>
    public List<TankFireTransform> tankFireTransforms = [];

    /// <summary>Additional equipment of this model: hatches, lights …</summary>
    public List<VehicleAttachmentMonoComponent> attachments = [];

    /// <summary>Textures that a player's own skin can replace.</summary>
    public List<TextureRef> textureRefs = [];
    public List<Transform> selfExplosionPoints = [];
    public List<Transform> engineSmokePoints = [];
    public List<Transform> botPoints = [];

    /// <summary>The trailers of a vehicle that a player has built; empty for other vehicles.</summary>
    [NotStored] public List<DIYTrailerComponent> trailerComponetList = [];

    /// <summary>The hull. If not set, the child named "MainBody" is used.</summary>
    public Transform? mainBody;
    public SceneObject? customZoomPoint;
    public SceneObject? customModuleCameraFollowPoint;
    public SceneObject? customSightPoint;
    public SceneObject? customBinocularPoint;

    /// <summary>The renderers at the highest level of detail: <see cref="renderers"/> without the coarser ones.</summary>
    public IEnumerable<MeshRenderer> FinestRenderers => Object.Get<LodGroup>()?.WithoutCoarser(renderers) ?? renderers;

    /// <summary>Whether the renderer shows a track of one piece, at any level of detail.</summary>
    public bool IsSimpleTrack(MeshRenderer renderer) => IsTrack(renderer.Object) || IsTrack(renderer.Transform.Parent?.Object);

    private bool IsTrack(SceneObject? node) => node is not null && (node == LeftTrack || node == RightTrack);

    /// <summary>Sight positions of guns.</summary>
    public List<SubZoomPointTransform> subZoomPointTransforms = [];
    public List<SceneObject> propellerPoints = [];
    public List<SceneObject> drowningCheckPoints = [];

    /// <summary>An amphibious vehicle may start its propellers when the water reaches these points.</summary>
    public List<SceneObject> autoEnterShipControllerPoints = [];
    public List<SceneObject> passiveWaterInteractPoints = [];
    public List<ShipBuoyancyComponent> buoyancyComponentList = [];

    /// <summary>The rig of a walker, its feet and its jump jets.</summary>
    public MechAnimatorController? mechAnimatorController;
    public List<MechLegEndPoint> mechLegEndPointList = [];
    public List<MechFireBurst> mechFireBursts = [];
}
