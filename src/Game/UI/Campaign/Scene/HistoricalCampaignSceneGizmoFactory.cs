/*
 * Builds the map markers of scene objects: a root with a collider for picking, and child parts
 * with meshes or lines that depend on the object's type. Meshes and materials are created once per
 * factory and shared by its markers, with colours set per part. Create leaves the root without a
 * pose, which HistoricalCampaignSceneMarkerComponent applies from the object's data. That
 * component also calls UpdateStationRadius when an objective point's radius changes.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Builds the markers that show a campaign's scene objects on the map, and make them selectable.</summary>
public sealed class HistoricalCampaignSceneGizmoFactory : IDisposable
{
    private const int CircleSegmentCount = 64;
    private const float LineWidth = 0.22f, LineHeight = 0.25f, TriggerAreaAlpha = 0.35f;
    private const int VisibleOnly = 4;
    /// <summary>
    /// Both the name given to the circle's part and the key by which UpdateStationRadius finds it
    /// again.
    /// </summary>
    private const string CaptureRadiusName = "CaptureRadius";

    private static readonly ShaderProperty ColorProp = ShaderProperty.Id("_Color"), DepthProp = ShaderProperty.Id("_ZTest");

    private readonly Material _material = new(Shaders.Get("gizmooverlay")), _lineMaterial = new(Shaders.Get("line"));
    private readonly Mesh _disc = GizmoMeshUtil.BuildCone(0.5f, 1, CircleSegmentCount), _pole = GizmoMeshUtil.BuildCylinder(0.5f, 1, 12);
    /// <summary>
    /// Built in the order of the enum's values and later indexed by the value itself, which works
    /// only while the values run from 0 without gaps.
    /// </summary>
    private readonly Mesh[] _areas = Array.ConvertAll(Enum.GetValues<CampaignAreaShape>(), CampaignTriggerVolumeComponent.BuildShape);

    public HistoricalCampaignSceneGizmoFactory() => _material.Set(DepthProp, VisibleOnly);

    /// <summary>
    /// The type is matched before the team, so an objective point is green and a trigger area
    /// translucent orange whoever owns them. Other types take the team's colour, or white if the
    /// team is neither red nor blue.
    /// </summary>
    public static Color GetColor(CampaignSceneObjectDefinition definition) => (definition.objectType, definition.data.ownerTeam) switch
    {
        (CampaignSceneObjectType.ObjectivePoint, _) => new Color(0.2f, 0.9f, 0.45f),
        (CampaignSceneObjectType.TriggerArea, _) => new Color(0.95f, 0.65f, 0.12f, TriggerAreaAlpha),
        (_, TeamManager.Team.red) => new Color(0.9f, 0.15f, 0.12f),
        (_, TeamManager.Team.blue) => new Color(0.12f, 0.42f, 0.95f),
        _ => Color.White
    };

    public SceneObject Create(CampaignSceneObjectDefinition definition)
    {
        SceneObject root = Scene.Create($"Campaign_{definition.objectType}_{definition.objectId}");
        Color color = GetColor(definition);
        switch (definition.objectType)
        {
            case CampaignSceneObjectType.ObjectivePoint:
                root.Add<SphereCollider>(static ball => (ball.Center, ball.Radius) = (Vector3.UnitY, 2.5f));
                AddShape(root, "Center", _disc, new Vector3(0, 0.1f, 0), new Vector3(2.25f, 0.2f, 2.25f), color);
                AddShape(root, "Pole", _pole, new Vector3(0, 1.6f, 0), new Vector3(0.18f, 3, 0.18f), color);
                // Drawn as a closed line, because the points of Circle don't repeat the first one
                // at the end.
                AddLine(root, CaptureRadiusName, color, isClosed: true, Circle(definition.data.radius));
                break;
            case CampaignSceneObjectType.TriggerArea:
                Mesh shape = _areas[(int)definition.data.areaShape];
                // The collider uses the same mesh as the visible part, so what can be picked
                // matches what is seen. The part has unit scale and takes its size from the root,
                // which the marker component scales.
                root.Add<MeshCollider>(area => (area.Mesh, area.Convex) = (shape, true));
                AddShape(root, "Area", shape, Vector3.Zero, Vector3.One, color);
                break;
            // Used for spawn zones. The arrow points along local +Z, which shows the direction of
            // the rotation: the shaft ends at z = 6, where the two sides of the head meet. The box
            // is centred at z = 1.5 with a length of 8, so it reaches from -2.5 to 5.5 and covers
            // most of the arrow.
            default:
                root.Add<BoxCollider>(static box => (box.Center, box.Size) = (new Vector3(0, 0.5f, 1.5f), new Vector3(5, 1, 8)));
                AddShape(root, "Base", _disc, new Vector3(0, 0.1f, 0), new Vector3(2.5f, 0.2f, 2.5f), color);
                AddLine(root, "Forward", color, isClosed: false, [new(0, LineHeight, 0), new(0, LineHeight, 6)]);
                AddLine(root, "ArrowHead", color, isClosed: false, [new(-1.25f, LineHeight, 4.5f), new(0, LineHeight, 6), new(1.25f, LineHeight, 4.5f)]);
                break;
        }

        return root;
    }

    /// <summary>Redraws the circle of an objective point with a new radius.</summary>
    public static void UpdateStationRadius(SceneObject root, float radius) => root.Transform.Find(CaptureRadiusName)?.Object.Get<LineRenderer>()?.Points = Circle(radius);

    /// <summary>
    /// The markers share these meshes and materials, so they must no longer be in use when the
    /// factory is disposed.
    /// </summary>
    public void Dispose()
    {
        _disc.Dispose();
        _pole.Dispose();
        Array.ForEach(_areas, static area => area.Dispose());
        _material.Dispose();
        _lineMaterial.Dispose();
    }

    /// <summary>
    /// Spreads 64 points evenly over a full turn in the horizontal plane. Point 0 lies at (radius,
    /// 0.25, 0), and point 16, a quarter turn on, at about (0, 0.25, radius). A radius below 1 is
    /// drawn as 1, so the circle can't shrink to a point.
    /// </summary>
    private static List<Vector3> Circle(float radius) => [.. Enumerable.Range(0, CircleSegmentCount).Select(i => MathF.SinCos(i * MathF.Tau / CircleSegmentCount))
        .Select(at => new Vector3(at.Cos * MathF.Max(radius, 1), LineHeight, at.Sin * MathF.Max(radius, 1)))];

    private void AddShape(SceneObject root, string name, Mesh mesh, Vector3 position, Vector3 scale, Color color)
    {
        SceneObject part = Scene.Create(name, root.Transform);
        (part.Transform.LocalPosition, part.Transform.LocalScale) = (position, scale);
        // The colour is set as an override of this renderer, because writing it to the shared
        // material would recolour the other markers too.
        part.Add<MeshRenderer>(shape => (shape.Mesh, shape.Material, shape.Shadows) = (mesh, _material, ShadowMode.Off)).Overrides.Set(ColorProp, color);
    }

    /// <summary>
    /// Lines take their colour from the renderer's tint, so one line material serves all of them.
    /// </summary>
    private void AddLine(SceneObject root, string name, Color color, bool isClosed, List<Vector3> points) => Scene.Create(name, root.Transform).Add<LineRenderer>(line =>
        (line.Points, line.IsClosed, line.Width, line.Tint, line.Material) = (points, isClosed, LineWidth, color, _lineMaterial));
}
