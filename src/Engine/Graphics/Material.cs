/*
 * Holds the values that override a shader's defaults: numbers as four-component vectors, textures,
 * and a set of keywords. The typed setters and getters for numbers all go through the vector ones,
 * which fall back to the default the shader declares. Changes to values and keywords raise a
 * version counter, by which a reader can tell that its packed copy is out of date.
 */
namespace Vantrel.Engine;

/// <summary>A shader with values for its parameters.</summary>
public sealed class Material : EngineObject
{
    private readonly Dictionary<ShaderProperty, Vector4> _numbers = [];
    private readonly Dictionary<ShaderProperty, Texture?> _textures = [];
    private readonly HashSet<string> _keywords = [];

    public Material(Shader shader) => Shader = shader;

    public Material(Material source)
    {
        Shader = source.Shader;
        Name = source.Name;
        // Values are copied into this material's own collections, so later changes to either leave
        // the other alone; the textures themselves are shared.
        source.CopyValues(this);
    }

    public Shader Shader { get; set; }

    /// <summary>When it is drawn: 2000 opaque, 2450 cut-out, 3000 transparent. The shader's own unless set.</summary>
    public int Queue
    {
        // Zero stands for unset, so assigning 0 brings back the shader's queue.
        get => field == 0 ? Shader.Queue : field;
        set;
    }

    /// <summary>Changes with every value, so that the renderer repacks only what is new.</summary>
    public int Version { get; private set; }

    public bool Has(ShaderProperty property) => Declared(property) is not null;

    /// <summary>
    /// A single number lives in X, where GetFloat reads it.
    /// </summary>
    public void Set(ShaderProperty property, float value) => Set(property, new Vector4(value, 0, 0, 0));
    public void Set(ShaderProperty property, Color value) => Set(property, (Vector4)value);

    public void Set(ShaderProperty property, Vector4 value)
    {
        _numbers[property] = value;
        // Goes up even if the value is the same as before, unlike SetKeyword.
        Version++;
    }

    public void Set(ShaderProperty property, Texture? value)
    {
        _textures[property] = value;
        Version++;
    }

    public float GetFloat(ShaderProperty property) => GetVector(property).X;

    public Color GetColor(ShaderProperty property)
    {
        Vector4 v = GetVector(property);
        return new Color(v.X, v.Y, v.Z, v.W);
    }

    /// <summary>
    /// A value set here wins even if the shader does not declare the property; with neither a value
    /// nor a declaration the result is a zero vector.
    /// </summary>
    public Vector4 GetVector(ShaderProperty property) =>
        _numbers.TryGetValue(property, out Vector4 value) ? value : Declared(property)?.Default ?? default;

    /// <summary>
    /// Null means either that no texture was set or that null was set; the shader's default is not
    /// consulted.
    /// </summary>
    public Texture? GetTexture(ShaderProperty property) => _textures.GetValueOrDefault(property);

    public bool HasKeyword(string keyword) => _keywords.Contains(keyword);

    public void SetKeyword(string keyword, bool on)
    {
        // Add and Remove return true only if the set changed, so repeating a setting costs no
        // repacking.
        if (on ? _keywords.Add(keyword) : _keywords.Remove(keyword))
            Version++;
    }

    /// <summary>Gives the other material all values and keywords that were set here.</summary>
    public void CopyValues(Material target)
    {
        // Numbers and textures are merged: the target keeps those that have no counterpart here.
        // Keywords are replaced outright, so one that is on only in the target goes off.
        foreach ((ShaderProperty property, Vector4 value) in _numbers)
            target._numbers[property] = value;
        foreach ((ShaderProperty property, Texture? value) in _textures)
            target._textures[property] = value;
        target._keywords.Clear();
        target._keywords.UnionWith(_keywords);
        target.Version++;
    }

    private ShaderPropertyInfo? Declared(ShaderProperty property)
    {
        // A linear search, run by Has and by each read of a number that is not set here.
        foreach (ShaderPropertyInfo info in Shader.Properties)
        {
            if (info.Id == property)
                return info;
        }

        return null;
    }
}
