namespace Vantrel.Engine;

/// <summary>Values for a shader's parameters, by name: those of a material, or what one renderer has different.</summary>
public sealed class ShaderValues
{
    // Every renderer has values, and most never get one: a vehicle would carry hundreds of empty tables.
    private Dictionary<ShaderProperty, Vector4>? _numbers;
    private Dictionary<ShaderProperty, Texture?>? _textures;

    public bool IsEmpty => _numbers is not { Count: > 0 } && !HasTextures;

    /// <summary>Changes with every value, so that the renderer repacks only what is new.</summary>
    public int Version { get; private set; }

    /// <summary>Changes with whatever decides which things can be drawn together.</summary>
    internal int BatchVersion { get; private set; }

    internal bool HasTextures => _textures is { Count: > 0 };

    public void Set(ShaderProperty property, float value) => Set(property, new Vector4(value, 0, 0, 0));
    public void Set(ShaderProperty property, Color value) => Set(property, (Vector4)value);

    public void Set(ShaderProperty property, Vector4 value)
    {
        _numbers ??= [];
        if (_numbers.TryGetValue(property, out Vector4 old) && old == value)
            return;

        _numbers[property] = value;
        Version++;
        if (DrawState.IsPartOfIt(property))
            BatchVersion++;
    }

    public void Set(ShaderProperty property, Texture? value)
    {
        _textures ??= [];
        if (_textures.TryGetValue(property, out Texture? old) && old == value)
            return;

        _textures[property] = value;
        Version++;
        BatchVersion++;
    }

    /// <summary>Takes all values back.</summary>
    public void Clear()
    {
        if (IsEmpty)
            return;

        _numbers?.Clear();
        _textures?.Clear();
        Version++;
        BatchVersion++;
    }

    public bool TryGet(ShaderProperty property, out Vector4 value)
    {
        value = default;
        return _numbers is not null && _numbers.TryGetValue(property, out value);
    }

    public bool TryGet(ShaderProperty property, out Texture? value)
    {
        value = null;
        return _textures is not null && _textures.TryGetValue(property, out value);
    }

    internal void CopyTo(ShaderValues target)
    {
        foreach ((ShaderProperty property, Vector4 value) in _numbers ?? [])
            (target._numbers ??= [])[property] = value;
        foreach ((ShaderProperty property, Texture? value) in _textures ?? [])
            (target._textures ??= [])[property] = value;
        target.Version++;
        target.BatchVersion++;
    }
}
