/*
 * Describes a hull part and works out which drive it has, with which parameters, and whether its
 * body is shown. The kind of drive is derived from three parameter records and in turn decides if
 * track settings are taken from the placed part's rule. The visibility methods are static and need
 * just the rule, so they work without the hull's data.
 */
namespace Vantrel.Core.Data;

/// <summary>A finished hull, with its running gear or legs or propellers.</summary>
[StoredName("DIYHullData")]
public sealed class DIYHullData : DIYBaseData, ITrackHullData
{
    /// <summary>
    /// Compared with the names of scene nodes, so a body node with another name would not be
    /// hidden.
    /// </summary>
    private const string VisiblePart = "MainBody";

    public VehicleObjectTransformData EngineSound;
    public VehicleObjectTransformData EngineSmoke;
    public VehicleObjectTransformData CenterOfGravity;
    public VehicleObjectTransformData BotPoint;
    public TankControllerParameter tankControllerParameter = new();

    /// <summary>A suspension that helps to aim.</summary>
    public StrvTurretAction? hydraulicAction;
    public MechParameter MechParameter = new();
    public LuaVehicleControllerParameter LuaVehicleControllerParameter = new();
    public PassiveWaterInteractParameter PassiveWaterInteractParameter = new();
    public ShipControllerParameter ShipControllerParameter = new();
    public bool isEngineSmokeHidden;
    public EngineSmokeParam[] engineSmokeParams = [];
    public BotPointParam[] botPointParams = [];
    public bool isCustomExplodeParticle;
    public string[] customExplodeParticles = [];
    public bool isOverrideCameraDistance;
    public float overrideCameraDistance;
    public bool IsConvexCollider = true;

    /// <inheritdoc cref="VehicleTextData.paint"/>
    public Vector3 paint;

    public static List<string> GetSpawnNames => CustomValuePop.GetSpawnNames();

    public override DIYDataEnum GetDataType() => DIYDataEnum.Hull;

    /// <summary>
    /// Derived on each call rather than stored, so a change to one of the three records takes
    /// effect at once.
    /// </summary>
    public EGroundControlType GetGroundType() => VehicleTextData.GroundTypeOf(MechParameter, LuaVehicleControllerParameter, ShipControllerParameter);

    public bool IsTrackController() => GetGroundType() == EGroundControlType.TrackController;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        // The flag is a snapshot of the drive at this moment. The track defaults are filled in for
        // hulls of other drives as well.
        var values = new DIYUserCustomizeHullProperty { isTrackController = IsTrackController() };
        DIYTrackUtil.SetDefaultProperty(values, tankControllerParameter);
        return values;
    }

    /// <summary>
    /// Other drives ignore the rule and get a plain clone, so that the result is a copy in both
    /// cases.
    /// </summary>
    public TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, ITrackHullReference trackHullReference) =>
        IsTrackController() ? DIYTrackUtil.GetTrackParameter(rule, tankControllerParameter) : tankControllerParameter.Clone();

    /// <summary>
    /// Without hull properties in the rule the lookup gives null, which counts as visible.
    /// </summary>
    public static bool IsHullVisible(DIYUserDefined.Rule rule) => Properties<DIYUserCustomizeHullProperty>(rule)?.hullVisiblity.GetValue() ?? true;

    /// <summary>Hides the body but not the running gear, if the player has chosen that. In a unit, hidden renderers are removed.</summary>
    public static void SetHullVisiblity(DIYUserDefined.Rule rule, IEnumerable<MeshRenderer> renderers, bool isBindComponents) =>
        PartVisibility.Apply(renderers.Where(static renderer => renderer.Exists() && IsOfBody(renderer.Transform)), IsHullVisible(rule), isBindComponents);

    /// <summary>
    /// Climbs from the node to the root and stops at the first match. A renderer on MainBody or on
    /// a child of its child belongs to the body; a wheel beside MainBody reaches the root, where
    /// the parent is null, and does not.
    /// </summary>
    private static bool IsOfBody(Transform? transform) => transform is not null && (transform.Object.Name == VisiblePart || IsOfBody(transform.Parent));
}
