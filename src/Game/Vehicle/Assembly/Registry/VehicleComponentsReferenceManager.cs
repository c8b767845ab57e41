namespace Vantrel.Core;

/// <summary>
/// Sits on the model of a ground vehicle and says which of its parts is what. The content builder fills it in; nothing in the
/// game searches a model by names.
/// </summary>
public sealed class VehicleComponentsReferenceManager : SceneComponent
{
    /// <summary>The track belts hang here.</summary>
    public SceneObject? VehicleDynamics;

    /// <summary>The model's own tracks, shown while there are no belts of links.</summary>
    public SceneObject? LeftTrack;
    public SceneObject? RightTrack;

    /// <summary>One link, switched off, for tracks of links. Numbers that name links of their own come first.</summary>
    public SceneObject? TrackLink;
    public List<Transform> RightWheels = [];
    public List<Transform> LeftWheels = [];

    /// <summary>Return rollers.</summary>
    public List<Transform> RightUpperWheels = [];
    public List<Transform> LeftUpperWheels = [];

    /// <summary>What bots aim at.</summary>
    public SceneObject? BotPoint;
    public SceneObject? CenterOfGravity;
    public SceneObject? MainCameraFollowTarget;
    public SceneObject? MainCameraGunner;
    public SceneObject? TurretSceneNode;

    /// <summary>What goes up and down.</summary>
    public SceneObject? GunSceneNode;

    /// <summary>What jumps back when the gun fires.</summary>
    public SceneObject? GunDymSceneNode;

    /// <summary>The muzzle.</summary>
    public SceneObject? FFPoint;
    public SceneObject? EffectStart;

    /// <summary>Where recoil pushes, and what it pushes.</summary>
    public SceneObject? FireForceFeedbackPoint;
    public RigidBody? mainTFAttachedRigdody;
    public RigidBody? VehiclePhysic;
    public SceneObject? EngineSmoke;
    public SceneObject? EngineSound;

    /// <summary>The armour. Empty: every plate of the model.</summary>
    public List<HitBox> HitBoxs = [];
    public List<InternalModule> InternalModules = [];

    /// <summary>Empty: every renderer of the model.</summary>
    public List<MeshRenderer> renderers = [];
    public List<Collider> colliders = [];

    /// <summary>Further turrets, in the order of the vehicle's data.</summary>
    public List<FireSystemTransform> mutiTurretTrans = [];
    public List<SimpleFireSystemTransform> simpleFireSystemTransforms = [];

    /// <summary>Further muzzles of guns.</summary>
    public List<TankFireTransform> tankFireTransforms = [];

    /// <summary>What this model has beyond others: hatches, lights …</summary>
    public List<VehicleAttachmentMonoComponent> attachments = [];

    /// <summary>Pictures that a player's own skin replaces.</summary>
    public List<TextureRef> textureRefs = [];
    public List<Transform> selfExplosionPoints = [];
    public List<Transform> engineSmokePoints = [];
    public List<Transform> botPoints = [];

    /// <summary>Of a vehicle that a player has built.</summary>
    [NotStored] public List<DIYTrailerComponent> trailerComponetList = [];

    /// <summary>The hull. Missing: the child named "MainBody".</summary>
    public Transform? mainBody;
    public SceneObject? customZoomPoint;
    public SceneObject? customModuleCameraFollowPoint;
    public SceneObject? customSightPoint;
    public SceneObject? customBinocularPoint;

    /// <summary>What is seen from close by: <see cref="renderers"/> without the coarser levels of detail.</summary>
    public IEnumerable<MeshRenderer> FinestRenderers => Object.Get<LodGroup>()?.WithoutCoarser(renderers) ?? renderers;

    /// <summary>Whether it shows a track of one piece, at any level of detail.</summary>
    public bool IsSimpleTrack(MeshRenderer renderer) => IsTrack(renderer.Object) || IsTrack(renderer.Transform.Parent?.Object);

    private bool IsTrack(SceneObject? node) => node is not null && (node == LeftTrack || node == RightTrack);

    /// <summary>From where other guns are aimed.</summary>
    public List<SubZoomPointTransform> subZoomPointTransforms = [];
    public List<SceneObject> propellerPoints = [];
    public List<SceneObject> drowningCheckPoints = [];

    /// <summary>A vehicle that swims starts its propellers when the water reaches these.</summary>
    public List<SceneObject> autoEnterShipControllerPoints = [];
    public List<SceneObject> passiveWaterInteractPoints = [];
    public List<ShipBuoyancyComponent> buoyancyComponentList = [];

    /// <summary>The rig of a walker, its feet and its jump jets.</summary>
    public MechAnimatorController? mechAnimatorController;
    public List<MechLegEndPoint> mechLegEndPointList = [];
    public List<MechFireBurst> mechFireBursts = [];
}
