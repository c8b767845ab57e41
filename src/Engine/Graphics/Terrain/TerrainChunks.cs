namespace Vantrel.Engine;

/// <summary>
/// The ground as chunked LOD (Ulrich). Each view draws a chunk with the coarsest grid whose geometric error it cannot see: a meadow needs
/// few triangles even nearby, a ditch needs all of them.
/// </summary>
internal sealed class TerrainChunks : Scenery
{
    /// <summary>Greatest error of a chunk at an LOD bias of 1, as a fraction of the image's height: 1.6 pixels in Full HD.</summary>
    private const float MaxScreenError = 0.0015f;

    private readonly HeightField _field;
    private readonly Transform _place;
    private readonly TerrainTextures _textures;
    private readonly Chunk[] _chunks;
    private readonly int _across;

    // For one view: the visible chunks and their distances.
    private readonly int[] _seen;
    private readonly float[] _distances;

    public TerrainChunks(HeightField field, TerrainTextures textures, Transform place, Material material)
    {
        _field = field;
        _textures = textures;
        _place = place;
        _across = (field.CellsX + TerrainChunkMesh.Side - 1) / TerrainChunkMesh.Side;
        int along = (field.CellsZ + TerrainChunkMesh.Side - 1) / TerrainChunkMesh.Side;
        _chunks = new Chunk[_across * along];
        _seen = new int[_chunks.Length];
        _distances = new float[_chunks.Length];
        Lods = [.. TerrainChunkMesh.Steps.Select((_, level) => new SceneryLod(TerrainChunkMesh.ForLevel(level), material))];
        Jobs.Complete(Jobs.Schedule(new MeasureAll(this), _chunks.Length, batch: 8));
    }

    public override IReadOnlyList<SceneryLod> Lods { get; }
    public override int Count => _chunks.Length;

    /// <summary>Measures the chunks again after a change of heights between two samples.</summary>
    public void Measure(int fromX, int fromZ, int toX, int toZ)
    {
        // A sample on the edge of two chunks belongs to both, so both are measured.
        int firstX = Math.Max(0, (fromX - 1) / TerrainChunkMesh.Side);
        int firstZ = Math.Max(0, (fromZ - 1) / TerrainChunkMesh.Side);
        int lastX = Math.Min(_across - 1, toX / TerrainChunkMesh.Side);
        int lastZ = Math.Min(_chunks.Length / _across - 1, toZ / TerrainChunkMesh.Side);
        for (int z = firstZ; z <= lastZ; z++)
        {
            for (int x = firstX; x <= lastX; x++)
                Measure(z * _across + x);
        }
    }

    protected internal override void Write(Span<InstanceRecord> records, ReadOnlySpan<InstanceLook> looks)
    {
        Matrix4x4 matrix = Matrix4x4.CreateTranslation(_place.Position);
        for (int i = 0; i < _chunks.Length; i++)
        {
            int x = i % _across * TerrainChunkMesh.Side;
            int z = i / _across * TerrainChunkMesh.Side;
            records[i] = new InstanceRecord(matrix, looks[0] with
            {
                Custom = (uint)(x | z << 16),
                Tint = BitConverter.SingleToUInt32Bits(_chunks[i].Skirt)
            });
        }
    }

    protected internal override void Cull(SceneryView view)
    {
        if (!_textures.AreReady)
            return;

        int seen = 0;
        Vector3 origin = _place.Position;
        for (int i = 0; i < _chunks.Length; i++)
        {
            Vector3 center = origin + _chunks[i].Center;
            if (!view.Sees(center, _chunks[i].Radius))
                continue;

            _distances[seen] = view.DistanceTo(center);
            _seen[seen++] = i;
        }

        // Front to back: hills then hide the chunks behind them before these are shaded.
        Array.Sort(_distances, _seen, 0, seen);

        // Shadows need the very LOD that is visible, or the ground would shade itself.
        float allowed = MaxScreenError * (view.Query.ForShadows ? ShadowPass.DetailShare : 1);
        for (int i = 0; i < seen; i++)
        {
            ref readonly Chunk chunk = ref _chunks[_seen[i]];
            float distance = MathF.Max(0, _distances[i] - chunk.Radius);
            int level = TerrainChunkMesh.Steps.Length - 1;
            while (level > 0 && view.HeightInPicture(chunk.Errors[level], distance) > allowed)
                level--;
            view.Show(level, _seen[i], 1, distance);
        }
    }

    private void Measure(int chunk) =>
        _chunks[chunk] = Chunk.Of(_field, chunk % _across * TerrainChunkMesh.Side, chunk / _across * TerrainChunkMesh.Side);

    private readonly struct MeasureAll(TerrainChunks chunks) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
                chunks.Measure(i);
        }
    }

    private struct Chunk
    {
        /// <summary>Centre of the chunk, relative to the ground's first corner.</summary>
        public Vector3 Center;
        public float Radius;

        /// <summary>For each LOD the greatest distance from the real ground, in metres.</summary>
        public Vector4 Errors;

        /// <summary>Depth of the skirt.</summary>
        public float Skirt;

        public static Chunk Of(HeightField field, int firstX, int firstZ)
        {
            int endX = Math.Min(firstX + TerrainChunkMesh.Side, field.CellsX);
            int endZ = Math.Min(firstZ + TerrainChunkMesh.Side, field.CellsZ);
            float lowest = float.MaxValue;
            float highest = float.MinValue;
            for (int z = firstZ; z <= endZ; z++)
            {
                foreach (float height in field.Heights.AsSpan(z * (field.CellsX + 1) + firstX, endX - firstX + 1))
                {
                    lowest = MathF.Min(lowest, height);
                    highest = MathF.Max(highest, height);
                }
            }

            var box = new Bounds(
                new Vector3(firstX * field.CellSize, lowest, firstZ * field.CellSize),
                new Vector3(endX * field.CellSize, highest, endZ * field.CellSize));
            var chunk = new Chunk { Center = box.Center, Radius = box.Extents.Length() };
            for (int level = 1; level < TerrainChunkMesh.Steps.Length; level++)
                chunk.Errors[level] = ErrorOf(field, firstX, firstZ, endX, endZ, TerrainChunkMesh.Steps[level]);
            chunk.Skirt = 0.1f + chunk.Errors.W;
            return chunk;
        }

        /// <summary>Greatest error of a coarse grid, by bilinear interpolation between the samples that it keeps.</summary>
        private static float ErrorOf(HeightField field, int firstX, int firstZ, int endX, int endZ, int step)
        {
            float worst = 0;
            for (int z = firstZ; z < endZ; z += step)
            {
                for (int x = firstX; x < endX; x += step)
                {
                    int right = Math.Min(x + step, endX);
                    int above = Math.Min(z + step, endZ);
                    float a = field[x, z];
                    float b = field[right, z];
                    float c = field[x, above];
                    float d = field[right, above];
                    for (int j = z; j < above; j++)
                    {
                        float v = (float)(j - z) / (above - z);
                        float left = a + (c - a) * v;
                        float slope = (b + (d - b) * v - left) / (right - x);
                        for (int i = x; i < right; i++)
                            worst = MathF.Max(worst, MathF.Abs(left + slope * (i - x) - field[i, j]));
                    }
                }
            }

            return worst;
        }
    }
}
