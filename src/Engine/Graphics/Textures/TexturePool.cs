namespace Vantrel.Engine;

/// <summary>Lends out render textures for part of a frame. Those that stay unused for a while are freed.</summary>
public sealed class TexturePool
{
    private const int FramesUntilFreed = 60;

    private readonly List<(RenderTexture Texture, int LastUse)> _free = [];
    private int _frame;

    public RenderTexture Rent(in TextureInfo info, PixelFormat? depth = null)
    {
        for (int i = 0; i < _free.Count; i++)
        {
            RenderTexture texture = _free[i].Texture;
            if (texture.Info == info && texture.DepthFormat == depth)
            {
                _free.RemoveAt(i);
                return texture;
            }
        }

        return new RenderTexture(info, depth) { Name = $"temporary {info.Width}x{info.Height} {info.Format}" };
    }

    /// <summary>
    /// Takes back a texture, which its next user may overwrite. Commands recorded earlier run before that, and still find its content.
    /// </summary>
    public void Return(RenderTexture texture) => _free.Add((texture, _frame));

    internal void EndFrame()
    {
        _frame++;
        for (int i = _free.Count - 1; i >= 0; i--)
        {
            if (_frame - _free[i].LastUse < FramesUntilFreed)
                continue;

            _free[i].Texture.Dispose();
            _free.RemoveAt(i);
        }
    }

    internal void Clear()
    {
        foreach ((RenderTexture texture, int _) in _free)
            texture.Dispose();
        _free.Clear();
    }
}
