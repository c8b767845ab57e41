namespace Vantrel.Core;

/// <summary>
/// Lets vehicles push over the trees of the <see cref="PlantRenderer"/> on its object. A tree is one of many instances
/// until a hull reaches its trunk; then a <see cref="Building"/> takes its place and falls.
/// </summary>
public sealed class FallingTrees : SceneComponent
{
    /// <summary>Maximum number of fallen trees. Beyond it, the one that fell first is removed.</summary>
    private const int MaxFallen = 128;
    private const float CellSize = 16, TrunkRadius = 0.3f;

    /// <summary>A vehicle on a bridge passes over trees more than this far below it.</summary>
    private const float HeightReach = 3;

    private static readonly List<FallingTrees> Woods = [];

    /// <summary>What a tree becomes: an inactive building whose main model has a renderer.</summary>
    public Building? template;

    /// <summary>Names of the kinds that have a trunk.</summary>
    public List<string> kinds = [];

    private readonly Dictionary<Int2, List<(PlantKind Kind, int Number)>> _standing = [];
    private readonly List<(BaseInitSystem Unit, GroundContact Hull)> _vehicles = [];
    private readonly Queue<Building> _fallen = [];

    /// <summary>All trees that have been felled, including those no longer shown.</summary>
    private readonly List<(PlantKind Kind, int Number)> _felled = [];
    private PlantRenderer _plants = null!;
    private Int2 _firstCell, _lastCell;

    /// <summary>The trees that lie on the ground, in the order of their falls.</summary>
    public IReadOnlyCollection<Building> Fallen => _fallen;

    /// <summary>Corrects a step on foot, so that it leads round trunks.</summary>
    /// <param name="feet">The soldier's position.</param>
    /// <param name="radius">Radius of his body.</param>
    public static Vector3 StepAroundTrunks(Vector3 feet, float radius, Vector3 step)
    {
        foreach (FallingTrees wood in Woods)
            step = wood.StepAround(feet, radius + TrunkRadius, step);
        return step;
    }

    /// <summary>Fells a tree as if it had been run over. Nothing happens if none stands there.</summary>
    /// <inheritdoc cref="Building.Fall"/>
    public void Fell(Vector3 foot, Vector3 push, float speed, float age)
    {
        if (!_standing.TryGetValue(CellOf(foot), out List<(PlantKind Kind, int Number)>? trees) || trees.FindIndex(tree => tree.Kind.FootOf(tree.Number) == foot) is not (>= 0 and var found))
            return;

        (PlantKind kind, int number) = trees[found];
        trees.RemoveAt(found);
        Fell(kind, number, tree => tree.Fall(push, speed, age));
    }

    /// <summary>Restores all trees.</summary>
    public void RestoreAll()
    {
        foreach (Building tree in _fallen)
            tree.Object.Destroy();
        _fallen.Clear();
        foreach ((PlantKind kind, int number) in _felled)
            AddToGrid(kind, number);
        _felled.Clear();
        _plants.ShowAll();
    }

    protected override void OnCreated()
    {
        _plants = Object.Get<PlantRenderer>()!;
        foreach (PlantKind kind in _plants.Cover!.Kinds.Where(kind => kinds.Contains(kind.Name)))
        {
            for (int number = 0; number < kind.Count; number++)
                AddToGrid(kind, number);
        }

        if (_standing.Count > 0)
        {
            _firstCell = new Int2(_standing.Keys.Min(static cell => cell.X), _standing.Keys.Min(static cell => cell.Y));
            _lastCell = new Int2(_standing.Keys.Max(static cell => cell.X), _standing.Keys.Max(static cell => cell.Y));
        }
    }

    protected override void OnEnabled()
    {
        Woods.Add(this);
        GameEventManager.OnNewVehicleSpawned.AddListener(Watch);
    }

    protected override void OnDisabled()
    {
        Woods.Remove(this);
        GameEventManager.OnNewVehicleSpawned.RemoveListener(Watch);
        _vehicles.Clear();
    }

    protected override void OnPhysicsStep(float step)
    {
        _vehicles.RemoveAll(static vehicle => vehicle.Hull.IsGone);
        foreach ((BaseInitSystem unit, GroundContact hull) in _vehicles)
        {
            var searchExtents = new Vector3((hull.Size.Length() + hull.Center.Length()) / 2 + TrunkRadius);
            Int2 first = CellOf(hull.Transform.Position - searchExtents), last = CellOf(hull.Transform.Position + searchExtents);
            for (int z = Math.Max(first.Y, _firstCell.Y); z <= Math.Min(last.Y, _lastCell.Y); z++)
            {
                for (int x = Math.Max(first.X, _firstCell.X); x <= Math.Min(last.X, _lastCell.X); x++)
                {
                    if (_standing.TryGetValue(new Int2(x, z), out List<(PlantKind, int)>? trees))
                        FellTouched(trees, unit, hull);
                }
            }
        }
    }

    private static Int2 CellOf(Vector3 position) => new((int)MathF.Floor(position.X / CellSize), (int)MathF.Floor(position.Z / CellSize));

    private Vector3 StepAround(Vector3 feet, float radius, Vector3 step)
    {
        var around = new Vector3(radius);
        Int2 first = CellOf(feet + step - around), last = CellOf(feet + step + around);
        for (int z = first.Y; z <= last.Y; z++)
        {
            for (int x = first.X; x <= last.X; x++)
            {
                if (!_standing.TryGetValue(new Int2(x, z), out List<(PlantKind Kind, int Number)>? trees))
                    continue;

                foreach ((PlantKind kind, int number) in trees)
                {
                    Vector3 offset = kind.FootOf(number) - feet, flat = VectorMath.Horizontal(offset);
                    if (MathF.Abs(offset.Y) < HeightReach && VectorMath.Horizontal(offset - step).LengthSquared() < radius * radius)
                        step -= VectorMath.NormalizeOrZero(flat) * MathF.Max(Vector3.Dot(step, VectorMath.NormalizeOrZero(flat)), 0);
                }
            }
        }

        return step;
    }

    private void Watch(BaseInitSystem unit)
    {
        if (unit.GetRigidbody()?.Object.GetBelow<GroundContact>() is { } hull)
            _vehicles.Add((unit, hull));
    }

    private void FellTouched(List<(PlantKind Kind, int Number)> trees, BaseInitSystem unit, GroundContact hull)
    {
        for (int i = trees.Count - 1; i >= 0; i--)
        {
            (PlantKind kind, int number) = trees[i];
            Vector3 off = Vector3.Abs(hull.Transform.ToLocal(kind.FootOf(number)) - new Vector3(hull.Center.X, 0, hull.Center.Y));
            if (off.X > hull.Size.X / 2 + TrunkRadius || off.Z > hull.Size.Y / 2 + TrunkRadius || off.Y > HeightReach)
                continue;

            trees.RemoveAt(i);
            Fell(kind, number, tree => tree.RunOver(unit));
        }
    }

    private void AddToGrid(PlantKind kind, int number)
    {
        Int2 cell = CellOf(kind.FootOf(number));
        if (!_standing.TryGetValue(cell, out List<(PlantKind, int)>? trees))
            _standing.Add(cell, trees = []);
        trees.Add((kind, number));
    }

    private void Fell(PlantKind kind, int number, Action<Building> fall)
    {
        _felled.Add((kind, number));
        _plants.Hide(kind, number);
        Building tree = _fallen.Count < MaxFallen ? Scene.Instantiate(template!.Object, Transform).Get<Building>()! : _fallen.Dequeue();
        _fallen.Enqueue(tree);
        (tree.isDestroyed, tree.Object.Active) = (false, true);
        tree.Transform.SetPose(kind.FootOf(number), Quaternion.Identity);
        fall(tree);

        // The building has turned so that it falls along the push. The crown must not turn with it.
        MeshRenderer crown = tree.MainModel!.GetBelow<MeshRenderer>()!;
        (crown.Mesh, crown.Material) = (kind.Levels[0], kind.Material);
        crown.Transform.LocalScale = new Vector3(kind.HeightOf(number));
        crown.Transform.LocalRotation = Quaternion.Inverse(tree.Transform.Rotation) * Turn.Euler(0, kind.TurnOf(number), 0);
    }
}
