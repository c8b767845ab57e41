namespace Vantrel.Engine;

/// <summary>A shader with values for its parameters.</summary>
public sealed class Material : EngineObject, IDisposable
{
    private readonly ShaderValues _values = new();
    private readonly HashSet<string> _keywords = [];
    private int _switches;

    public Material(Shader shader) => Shader = shader;

    public Material(Material source)
    {
        Shader = source.Shader;
        Name = source.Name;
        source.CopyValues(this);
    }

    public Shader Shader
    {
        get;
        set
        {
            field = value;
            _switches++;
        }
    }

    /// <summary>Render queue: 2000 opaque, 2450 cut-out, 3000 transparent. The shader's own unless set.</summary>
    public int Queue
    {
        get => field == 0 ? Shader.Queue : field;
        set
        {
            field = value;
            _switches++;
        }
    }

    /// <summary>Changes with every value, so that the renderer repacks only what is new.</summary>
    public int Version => _values.Version + _switches;

    /// <summary>Changes with the settings that decide which items can be drawn together.</summary>
    internal int BatchVersion => _values.BatchVersion + _switches;

    /// <summary>The renderer's data for this material.</summary>
    internal MaterialBinding? DeviceData { get; set; }

    public bool Has(ShaderProperty property) => Shader.Find(property) is not null;

    /// <summary>True if this material has a value of its own, whether the shader declares that or not.</summary>
    internal bool TryGet(ShaderProperty property, out Vector4 value) => _values.TryGet(property, out value);

    public void Set(ShaderProperty property, float value) => _values.Set(property, value);
    public void Set(ShaderProperty property, Color value) => _values.Set(property, value);
    public void Set(ShaderProperty property, Vector4 value) => _values.Set(property, value);
    public void Set(ShaderProperty property, Texture? value) => _values.Set(property, value);

    public float GetFloat(ShaderProperty property) => GetVector(property).X;

    public Color GetColor(ShaderProperty property)
    {
        Vector4 v = GetVector(property);
        return new Color(v.X, v.Y, v.Z, v.W);
    }

    public Vector4 GetVector(ShaderProperty property) =>
        TryGet(property, out Vector4 value) ? value : Shader.Find(property)?.Default ?? default;

    public Texture? GetTexture(ShaderProperty property) => _values.TryGet(property, out Texture? texture) ? texture : null;

    public bool HasKeyword(string keyword) => _keywords.Contains(keyword);

    public void SetKeyword(string keyword, bool on)
    {
        if (on ? _keywords.Add(keyword) : _keywords.Remove(keyword))
            _switches++;
    }

    /// <summary>Copies all values and keywords that were set here to another material.</summary>
    public void CopyValues(Material target)
    {
        _values.CopyTo(target._values);
        target._keywords.Clear();
        target._keywords.UnionWith(_keywords);
        target._switches++;
    }

    /// <summary>Releases the material. Its GPU memory is freed once nothing is drawn with it any more.</summary>
    public void Dispose()
    {
        DeviceData = null;
        IsGone = true;
    }
}
