/*
 * Mirrors a height field in three textures: one texel per sample for the heights, one per cell for
 * normals and state. The constructor fills all three from the field; afterwards the field may be
 * edited freely, but the textures only follow when Update is told which samples changed. The kept
 * pixels of Heights serve as the record of what was last shown, so the bareness in State comes
 * from comparing them with the field. State's kept pixels in turn accumulate that wear across
 * updates.
 */
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Textures with the shape of the ground, for shaders. Craters update their part, and leave bare soil behind.</summary>
internal sealed class TerrainTextures : IDisposable
{
    /// <summary>Ground that has moved this far, in metres, has lost all its grass.</summary>
    private const float BareAfter = 0.25f;

    private readonly GraphicsDevice _device;
    private readonly HeightField _field;
    private readonly bool _ownsNormals;

    public TerrainTextures(GraphicsDevice device, HeightField field, Texture? normals)
    {
        _device = device;
        _field = field;
        // A grid has one more sample than cells in each direction. ToArray detaches the pixels
        // from the field's array; if they shared it, an edit would change both and WearDown would
        // find no movement.
        Heights = new Texture(new TextureInfo(field.CellsX + 1, field.CellsZ + 1, PixelFormat.R32F) { Filter = TextureFilter.Nearest, Wrap = TextureWrap.Clamp },
            [MemoryMarshal.AsBytes(field.Heights.AsSpan()).ToArray()])
        {
            Name = "ground heights",
            KeepsPixels = true
        };
        // Ready-made normals are used only with exactly one texel per cell in Rg8, the layout that
        // DescribeNormals writes. Otherwise they are computed here, and this object must dispose
        // of them.
        _ownsNormals = normals is null || normals.Width != field.CellsX || normals.Height != field.CellsZ || normals.Info.Format != PixelFormat.Rg8;
        Normals = _ownsNormals ? MakeNormals() : normals!;
        State = MakeState();
    }

    public Texture Heights { get; }

    /// <summary>X and Z of the ground's normal in the middle of each cell.</summary>
    public Texture Normals { get; }

    /// <summary>For each cell, red: how bare it is, green: whether it is a hole.</summary>
    public Texture State { get; }

    /// <summary>True once the heights are on the GPU.</summary>
    public bool AreReady => Heights.DeviceData is { IsReady: true };

    /// <summary>Updates the textures between two samples, both included.</summary>
    public void Update(int fromX, int fromZ, int toX, int toZ)
    {
        // Include the neighbouring cells, since their normals change too.
        var cells = new RectInt(Math.Max(0, fromX - 1), Math.Max(0, fromZ - 1), 0, 0);
        // Sample n is a corner of cells n - 1 and n, so samples 5 to 7 affect cells 4 to 7, a
        // width of 4. The last sample has no cell after it, hence the limit.
        cells = cells with
        {
            Width = Math.Min(toX, _field.CellsX - 1) - cells.X + 1,
            Height = Math.Min(toZ, _field.CellsZ - 1) - cells.Y + 1
        };
        // A range wholly outside the field leaves nothing to update.
        if (cells.Width <= 0 || cells.Height <= 0)
            return;

        // WearDown compares with the old heights, which CopyHeights replaces.
        WearDown(cells);
        // Cells 4 to 7 have samples 4 to 8 as corners, hence one more in each direction.
        CopyHeights(new RectInt(cells.X, cells.Y, cells.Width + 1, cells.Height + 1));
        _device.Write(Normals, cells, DescribeNormals(cells));
    }

    public void Dispose()
    {
        Heights.Dispose();
        State.Dispose();
        if (_ownsNormals)
            Normals.Dispose();
    }

    private void CopyHeights(RectInt samples)
    {
        Span<float> shown = MemoryMarshal.Cast<byte, float>(Heights.Levels[0].AsSpan());
        float[] part = new float[samples.Width * samples.Height];
        for (int z = 0; z < samples.Height; z++)
        {
            // Rows of the full grid are CellsX + 1 samples long, whereas those of the uploaded
            // part are only as wide as the rectangle.
            int at = (samples.Y + z) * (_field.CellsX + 1) + samples.X;
            Span<float> row = part.AsSpan(z * samples.Width, samples.Width);
            _field.Heights.AsSpan(at, samples.Width).CopyTo(row);
            row.CopyTo(shown[at..]);
        }

        _device.Write(Heights, samples, MemoryMarshal.AsBytes(part.AsSpan()));
    }

    /// <summary>Makes cells bare where the new heights differ from those that are still shown.</summary>
    private void WearDown(RectInt cells)
    {
        ReadOnlySpan<float> shown = MemoryMarshal.Cast<byte, float>(Heights.Levels[0].AsSpan());
        byte[] state = State.Levels[0];
        byte[] part = new byte[cells.Width * cells.Height * 2];
        for (int z = 0; z < cells.Height; z++)
        {
            for (int x = 0; x < cells.Width; x++)
            {
                int cellX = cells.X + x;
                int cellZ = cells.Y + z;
                int sample = cellZ * (_field.CellsX + 1) + cellX;
                // A cell is judged by its corner with the lowest X and Z alone.
                float moved = MathF.Abs(_field.Heights[sample] - shown[sample]);
                int at = (cellZ * _field.CellsX + cellX) * 2;
                // Wear adds up over updates and stops at 255. A move of 0.125 m adds 127.5, stored
                // as 127; the same again gives 254.
                state[at] = (byte)Math.Min(255, state[at] + moved / BareAfter * 255);
                state[at + 1] = Hole(cellX, cellZ);
                state.AsSpan(at, 2).CopyTo(part.AsSpan((z * cells.Width + x) * 2));
            }
        }

        _device.Write(State, cells, part);
    }

    private Texture MakeNormals()
    {
        var all = new RectInt(0, 0, _field.CellsX, _field.CellsZ);
        return new Texture(new TextureInfo(all.Width, all.Height, PixelFormat.Rg8) { Wrap = TextureWrap.Clamp }, [DescribeNormals(all)]) { Name = "ground normals" };
    }

    private Texture MakeState()
    {
        byte[] state = new byte[_field.CellsX * _field.CellsZ * 2];
        if (_field.Holes is not null)
        {
            // Holes are stored row by row along X: with 100 cells in a row, index 205 is cell (5,
            // 2).
            for (int i = 0; i < _field.Holes.Length; i++)
                state[i * 2 + 1] = Hole(i % _field.CellsX, i / _field.CellsX);
        }

        var info = new TextureInfo(_field.CellsX, _field.CellsZ, PixelFormat.Rg8) { Wrap = TextureWrap.Clamp };
        return new Texture(info, [state]) { Name = "ground state", KeepsPixels = true };
    }

    private byte Hole(int x, int z) => _field.IsHole(x, z) ? byte.MaxValue : (byte)0;

    private byte[] DescribeNormals(RectInt cells)
    {
        byte[] normals = new byte[cells.Width * cells.Height * 2];
        for (int z = 0; z < cells.Height; z++)
        {
            for (int x = 0; x < cells.Width; x++)
            {
                int cellX = cells.X + x;
                int cellZ = cells.Y + z;
                float a = _field[cellX, cellZ];
                float b = _field[cellX + 1, cellZ];
                float c = _field[cellX, cellZ + 1];
                float d = _field[cellX + 1, cellZ + 1];
                // Height differences across the cell give the slope, with twice the cell size as Y
                // because each difference sums two edges. With cells of 1 m and b and d 1 m
                // higher, this is (-2, 2, 0) before normalizing, and X is packed as 37.
                Vector3 normal = Vector3.Normalize(new Vector3(a + c - b - d, 2 * _field.CellSize, a + b - c - d));
                int at = (z * cells.Width + x) * 2;
                normals[at] = Packed(normal.X);
                normals[at + 1] = Packed(normal.Z);
            }
        }

        return normals;

        // Maps -1 to 1 onto 0 to 255. Zero becomes 127.5 and rounds to 128, so level ground is
        // stored very slightly off zero.
        static byte Packed(float value) => (byte)MathF.Round((value * 0.5f + 0.5f) * 255);
    }
}
