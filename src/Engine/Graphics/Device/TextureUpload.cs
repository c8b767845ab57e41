/*
 * Sends one band of rows with each Advance call, going through the rows of a layer, the layers of
 * a level, then the levels down to 0, until IsDone ends the job.
 */
namespace Vantrel.Engine;

/// <summary>Uploads a texture by mip levels, the smallest first, large levels in bands of rows.</summary>
internal sealed class TextureUpload(Texture texture, TextureResource resource) : UploadJob
{
    private const int BandBytes = 1 << 20;

    private int _level = texture.Levels.Length - 1;
    private int _layer;
    private int _row;

    public override int Advance()
    {
        // Between calls the texture can go or get another resource; the job then ends without
        // reading its pixels.
        if (texture.IsGone || texture.DeviceData != resource)
        {
            IsDone = true;
            return 0;
        }

        PixelFormat format = texture.Info.Format;
        Int2 size = texture.Info.SizeOf(_level);
        int rowBytes = format.RowBytes(size.X);
        int rows = format.RowCount(size.Y);
        // At least one row, even if it exceeds a band. Rows of 8192 bytes go 128 at a time.
        int count = Math.Min(rows - _row, Math.Max(1, BandBytes / rowBytes));

        int rowHeight = format.IsCompressed() ? 4 : 1;
        // Compressed rows are 4 pixels high, so a level 2 pixels high needs its area cut to 2.
        var area = new RectInt(0, _row * rowHeight, size.X, Math.Min(count * rowHeight, size.Y - _row * rowHeight));
        int start = (_layer * rows + _row) * rowBytes;
        resource.Write(area, texture.Levels[_level].AsSpan(start, count * rowBytes), _level, _layer);

        _row += count;
        if (_row == rows)
            NextLayer(rows * rowBytes);
        return count * rowBytes;
    }

    private void NextLayer(int layerBytes)
    {
        _row = 0;
        _layer++;
        // Layers lie one after another in the level's array, so its length shows whether another
        // follows.
        if (_layer * layerBytes < texture.Levels[_level].Length)
            return;

        // Shaders may read this level only once all its layers are written.
        resource.SetBaseMip(_level);
        _layer = 0;
        _level--;
        if (_level >= 0)
            return;

        IsDone = true;
        if (!texture.KeepsPixels)
            texture.Levels = [];
    }
}
