namespace Vantrel.Engine;

/// <summary>
/// The values of all materials in one array. It is copied into the frame's ring buffer as a whole, so that any value can change at any
/// time.
/// </summary>
internal sealed class MaterialStore(GraphicsDevice device)
{
    private const int FirstSize = 4096;

    private readonly RangeAllocator _ranges = new(FirstSize);
    private Vector4[] _numbers = new Vector4[FirstSize];
    private int _end;
    private bool _isSent;
    private BufferRange _sent;

    public GraphicsDevice Device => device;

    /// <summary>Stands in for materials without a working program.</summary>
    public MaterialBinding Plain => field ??= Bind(new Material(Shaders.Get("lit")));

    /// <summary>Changes when a material takes its values from another position in the array.</summary>
    public int PlaceVersion { get; private set; }

    public MaterialBinding Bind(Material material)
    {
        if (material.DeviceData is { } known && known.IsFrom(device))
            return known;

        var made = new MaterialBinding(this, material, overrides: null);
        material.DeviceData = made;
        return made;
    }

    public int Allocate(int size)
    {
        int offset = _ranges.Allocate(size);
        while (offset < 0)
        {
            _ranges.Extend(_numbers.Length);
            Array.Resize(ref _numbers, _numbers.Length * 2);
            offset = _ranges.Allocate(size);
        }

        _end = Math.Max(_end, offset + size);
        return offset;
    }

    public void Return(int offset, int size) => _ranges.Return(offset, size);
    public void PlacesChanged() => PlaceVersion++;

    public void Write(int offset, int size, MaterialLayout layout, Material material, ShaderValues? overrides)
    {
        layout.Pack(material, overrides, _numbers.AsSpan(offset, size));
        _isSent = false;
    }

    /// <summary>Returns the copy in the frame's ring buffer, with the current values.</summary>
    public BufferRange Send()
    {
        if (!_isSent)
        {
            _numbers.AsSpan(0, Math.Max(1, _end)).CopyTo(device.Allocate<Vector4>(Math.Max(1, _end), out _sent));
            _isSent = true;
        }

        return _sent;
    }

    /// <summary>The ring buffer is overwritten, so the next frame needs a new copy.</summary>
    public void EndFrame() => _isSent = false;
}
