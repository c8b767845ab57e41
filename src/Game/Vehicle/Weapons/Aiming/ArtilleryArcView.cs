namespace Vantrel.Core;

/// <summary>Draws an arc as a dashed line, green up to the first obstacle and red behind it, and marks where the shell bursts.</summary>
internal sealed class ArtilleryArcView
{
    public const string LineMaterial = "spgline.mat";

    private const string Marker = "spgindicate.shared";
    private const float LineWidth = 2, DashPitchMeters = 5;
    /// <summary>The colours are only updated when the obstacle moves by at least this fraction of the arc.</summary>
    private const float ChangeEpsilon = 0.01f;

    private static readonly Color LineColor = new(0.14f, 1, 0), BlockedColor = new(1, 0.12f, 0.05f);

    private readonly LineRenderer _line;
    private SceneObject? _marker;
    private float _shownShare = 1;

    /// <summary>Creates the line and the marker, which are removed with the vehicle.</summary>
    public ArtilleryArcView(VehicleInitSystem vehicle)
    {
        _line = Scene.Create("Arc", vehicle.Anchor).Add<LineRenderer>(static line =>
            (line.InWorld, line.Width, line.TileLength, line.Tint) = (true, LineWidth, DashPitchMeters, LineColor));

        SimpleResourceManager.Instance.LoadSceneScopedAsset<Material>(LineMaterial, material =>
        {
            if (_line.Exists())
                _line.Material = material;
        });
        SimpleResourceManager.Instance.InstantiateSceneScoped(Marker, marker =>
        {
            if (marker is null || !vehicle.IsAlive)
            {
                SceneNodeManager.ObjectDestroy(marker);
                return;
            }

            marker.Active = false;
            vehicle.vehicleRemoveManagerModule!.Add(_marker = marker);
        });
    }

    public void Show(ArtilleryArc arc)
    {
        _line.Points.Clear();
        _line.Points.AddRange(arc.Points);
        if (MathF.Abs(arc.ClearFraction - _shownShare) >= ChangeEpsilon)
        {
            float fraction = _shownShare = arc.ClearFraction;
            _line.Tint = fraction < 1 ? new EffectColor((0, LineColor), (fraction, LineColor), (fraction + 0.001f, BlockedColor), (1, BlockedColor)) : LineColor;
        }

        if (!_marker.Exists())
            return;

        _marker.Active = true;
        _marker.Transform.SetPose(arc.Impact, Turn.Look((arc.Impact - arc.Points[0]) with { Y = 0 }));
    }

    public void Hide()
    {
        _line.Points.Clear();
        if (_marker.Exists())
            _marker.Active = false;
    }
}
