namespace Vantrel.ContentBuilder;

/// <summary>
/// Sprite sheet of an effect: frames in rows, the first one at the upper left. For particles, red is the brightness of the smoke, green its
/// heat, alpha its density.
/// </summary>
public sealed record EffectSheet(string Name, int Columns, int Rows, int CellSize)
{
    /// <summary>Draws one frame. Its pixels run from the lower left corner.</summary>
    /// <param name="row">Row of the frame. A sheet of variants has one variant in each row.</param>
    /// <param name="age">From 0 to 1 within the sheet, or within the row.</param>
    public delegate Vector4[] Painter(int row, float age);

    public bool HasVariants { get; init; }
    public required Painter Paint { get; init; }

    public Picture ToPicture()
    {
        var picture = new Picture(Columns * CellSize, Rows * CellSize);
        int count = HasVariants ? Columns : Columns * Rows;
        Parallel.For(0, Columns * Rows, cell =>
        {
            int column = cell % Columns, row = cell / Columns;
            Vector4[] pixels = Paint(row, (HasVariants ? column : cell) / Max(1, count - 1f));
            for (int i = 0; i < pixels.Length; i++)
                picture.Set(column * CellSize + i % CellSize, (Rows - 1 - row) * CellSize + i / CellSize, pixels[i]);
        });
        return picture;
    }
}
