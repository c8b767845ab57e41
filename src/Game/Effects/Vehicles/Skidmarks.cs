using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>All track marks on the ground, in one mesh. It is a ring buffer of quads: new ones replace the oldest.</summary>
public sealed class Skidmarks : SceneComponent
{
    private const string MaterialName = "skidmarks.mat";

    /// <summary>Height above the ground, against flickering.</summary>
    private const float GroundOffset = 0.02f;

    /// <summary>Square of the distance after which a mark gets a new piece, which is half a metre.</summary>
    private const float MinSqrDistance = 0.25f;

    /// <summary>Bounds that cover any map, so that the marks are never culled.</summary>
    private static readonly Bounds Everywhere = Bounds.FromCenter(Vector3.Zero, new Vector3(10_000));

    private MarkSection[] _sections = [];
    private DynamicMesh _mesh = null!;
    private MeshRenderer _renderer = null!;

    /// <summary>Running number of the next piece. It shows whether a piece's slot has been reused by another track.</summary>
    private int _nextNumber;

    /// <summary>The only instance; null before its first frame and after its removal.</summary>
    public static Skidmarks? instance { get; private set; }

    private static int SectionCount => CommonDataManager.Instance.GetBaseGraphic().graphicLevel switch
    {
        EGraphicLevel.low => 256,
        EGraphicLevel.middle => 1024,
        EGraphicLevel.ultra => 4096,
        _ => 2048
    };

    /// <summary>Adds a piece to the strip that a track leaves, or begins a new strip.</summary>
    /// <param name="position">On the ground.</param>
    /// <param name="normal">Normal of the ground.</param>
    /// <param name="opacity">From 0 to 1.</param>
    /// <param name="markWidth">In metres.</param>
    /// <param name="lastIndex">The last return value, or -1 to begin.</param>
    /// <returns>The value to pass next time.</returns>
    public int AddSkidMark(Vector3 position, Vector3 normal, float opacity, float markWidth, int lastIndex)
    {
        if (opacity <= 0)
            return -1;
        if (!Holds(lastIndex))
            lastIndex = -1;
        if (lastIndex >= 0 && Vector3.DistanceSquared(position, Section(lastIndex).Pos) < MinSqrDistance)
            return lastIndex;

        int number = _nextNumber;
        _nextNumber = _nextNumber == int.MaxValue ? 0 : _nextNumber + 1;
        ref MarkSection section = ref Section(number);
        section = new MarkSection
        {
            Number = number,
            Pos = position + normal * GroundOffset,
            Normal = normal,
            Opacity = MathF.Min(opacity, 1),
            LastIndex = lastIndex
        };
        if (lastIndex >= 0)
            Join(ref section, ref Section(lastIndex), markWidth);
        WriteQuad(number);
        return number;
    }

    /// <summary>Removes the marks where the ground has been torn up.</summary>
    /// <param name="area">Along X and Z.</param>
    public void Erase(RectF area)
    {
        for (int i = 0; i < _sections.Length; i++)
        {
            // A track in this area begins a new strip.
            if (IsInArea(_sections[i].Pos))
                _sections[i].Number = -1;

            Span<Vector3> corners = _mesh.Positions.AsSpan(i * 4, 4);
            if (!IsInArea(corners[0]) && !IsInArea(corners[2]))
                continue;

            corners.Clear();
            _mesh.VerticesChanged(i * 4, 4);
        }

        bool IsInArea(Vector3 position) => position.X >= area.X && position.X <= area.X + area.Width && position.Z >= area.Y && position.Z <= area.Y + area.Height;
    }

    /// <summary>Removes all marks.</summary>
    public void ClearSkids()
    {
        _sections = new MarkSection[SectionCount];
        Array.Fill(_sections, new MarkSection { Number = -1 });
        _nextNumber = 0;
        _mesh = new DynamicMesh(_sections.Length * 4, _sections.Length * 6) { Name = "skid marks" };
        for (int i = 0; i < _sections.Length; i++)
        {
            int corner = i * 4, at = i * 6;
            (_mesh.Indices[at], _mesh.Indices[at + 1], _mesh.Indices[at + 2]) = (corner, corner + 2, corner + 1);
            (_mesh.Indices[at + 3], _mesh.Indices[at + 4], _mesh.Indices[at + 5]) = (corner + 2, corner + 3, corner + 1);
            (_mesh.Uv[corner + 1], _mesh.Uv[corner + 2], _mesh.Uv[corner + 3]) = (Vector2.UnitX, Vector2.UnitY, Vector2.One);
        }

        _mesh.IndexCount = _mesh.Indices.Length;
        _mesh.SetBounds(Everywhere);
        Mesh? before = _renderer.Mesh;
        _renderer.Mesh = _mesh;
        before?.Dispose();
    }

    protected override void OnFirstFrame()
    {
        Transform.SetPose(Vector3.Zero, Quaternion.Identity);
        _renderer = Object.Get<MeshRenderer>() ?? Object.Add<MeshRenderer>();
        _renderer.Shadows = ShadowMode.Off;
        ClearSkids();
        instance = this;
        LoadMaterialAsync().Forget("Loading the material of track marks");
    }

    protected override void OnRemoved()
    {
        if (instance == this)
            instance = null;
    }

    private static void Join(ref MarkSection section, ref MarkSection previous, float markWidth)
    {
        Vector3 sideways = VectorMath.NormalizeOrZero(Vector3.Cross(section.Pos - previous.Pos, section.Normal));
        section.Tangent = new Vector4(sideways, 1);
        section.Posl = section.Pos + sideways * (markWidth / 2);
        section.Posr = section.Pos - sideways * (markWidth / 2);
        if (previous.LastIndex < 0)
            (previous.Tangent, previous.Posl, previous.Posr) = (section.Tangent, section.Posl, section.Posr);
    }

    private ref MarkSection Section(int number) => ref _sections[number % _sections.Length];

    private bool Holds(int number) => number >= 0 && Section(number).Number == number;

    /// <summary>
    /// Writes the quad between the previous piece of the strip and this one. The first piece has no quad, so it only clears the old one in
    /// its slot of the ring buffer.
    /// </summary>
    private void WriteQuad(int number)
    {
        ref MarkSection section = ref Section(number);
        int corner = number % _sections.Length * 4;
        if (section.LastIndex >= 0)
        {
            ref MarkSection previous = ref Section(section.LastIndex);
            WriteCorner(corner, previous.Posl, previous);
            WriteCorner(corner + 1, previous.Posr, previous);
            WriteCorner(corner + 2, section.Posl, section);
            WriteCorner(corner + 3, section.Posr, section);
        }
        else
        {
            Array.Clear(_mesh.Positions, corner, 4);
        }

        _mesh.VerticesChanged(corner, 4);
    }

    private void WriteCorner(int corner, Vector3 position, in MarkSection section)
    {
        _mesh.Positions[corner] = position;
        _mesh.Normals[corner] = section.Normal;
        _mesh.Tangents[corner] = section.Tangent;
        _mesh.Colors[corner] = Color.Black with { A = section.Opacity };
    }

    private async Task LoadMaterialAsync()
    {
        if (await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>(MaterialName) is { } material && this.Exists())
            _renderer.Material = material;
    }

    private struct MarkSection
    {
        public int Number;
        public Vector3 Pos, Normal;

        /// <summary>Direction to the side of the track.</summary>
        public Vector4 Tangent;

        /// <summary>The left and the right edge.</summary>
        public Vector3 Posl, Posr;
        public float Opacity;

        /// <summary>Number of the previous piece of the strip; -1 for the first one.</summary>
        public int LastIndex;
    }
}
