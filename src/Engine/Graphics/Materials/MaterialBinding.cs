namespace Vantrel.Engine;

/// <summary>The renderer's data for a material: the position of its values in the shared buffer, and what each pass binds.</summary>
internal sealed class MaterialBinding : DeviceResource
{
    private readonly MaterialStore _store;
    private readonly ShaderValues? _overrides;
    private PassBinding?[] _passes = new PassBinding?[8];
    private Shader _shader;
    private MaterialBinding? _fallback;
    private int _offset;
    private int _size;
    private int _seenVersion = -1;
    private int _seenBatchVersion = -1;

    public MaterialBinding(MaterialStore store, Material material, ShaderValues? overrides) : base(store.Device, owner: null)
    {
        _store = store;
        _overrides = overrides;
        Material = material;
        _shader = material.Shader;
        _size = _shader.Layout.Size;
        _offset = store.Allocate(_size);
        Refresh();
    }

    public Material Material { get; }

    /// <summary>Index in the storage buffer at which the material's values begin.</summary>
    public uint Offset => (uint)(_fallback?._offset ?? _offset);

    /// <summary>Updates the data if any value has changed since the last call.</summary>
    public void Refresh()
    {
        int version = Material.Version + (_overrides?.Version ?? 0);
        if (version != _seenVersion)
        {
            _seenVersion = version;
            if (_shader != Material.Shader)
                ChangeShader();
            _store.Write(_offset, _size, _shader.Layout, Material, _overrides);
        }

        int batchVersion = Material.BatchVersion + (_overrides?.BatchVersion ?? 0);
        if (batchVersion != _seenBatchVersion)
        {
            _seenBatchVersion = batchVersion;
            for (int i = 0; i < _passes.Length; i++)
                _passes[i] = _passes[i] is { } known ? Renew(known, isSkinned: i % 2 == 1) : null;
        }
    }

    /// <summary>What must be bound to draw the material in this pass, or null if it is not drawn there.</summary>
    public PassBinding? For(PassTag tag, bool isSkinned)
    {
        int pass = _shader.PassFor(tag);
        return pass < 0 ? null : Pass(pass, isSkinned);
    }

    /// <summary>What must be bound to draw the material in the pass with this index.</summary>
    public PassBinding? Pass(int pass, bool isSkinned)
    {
        int number = pass * 2 + (isSkinned ? 1 : 0);
        if (number >= _passes.Length)
            Array.Resize(ref _passes, number * 2);

        if (_passes[number] is { } known && known.ProgramVersion == known.Program.Version && !IsOverdue(known, pass, isSkinned))
            return known;
        return _passes[number] = Resolve(pass, isSkinned);
    }

    protected override void Free() => _store.Return(_offset, _size);

    /// <summary>
    /// A changed keyword needs another program, and a global one needs dozens at once. Each material keeps its old program until the new
    /// one is compiled.
    /// </summary>
    private bool IsOverdue(PassBinding known, int pass, bool isSkinned) =>
        known.Keywords != ShaderGlobals.KeywordVersion
        && (_store.Device.Uploads.IsImmediate || _store.Device.HasProgram(_shader, pass, _shader.KeywordMaskFor(Material, isSkinned)));

    private PassBinding? Resolve(int pass, bool isSkinned)
    {
        ShaderProgram program = _store.Device.Program(_shader, pass, _shader.KeywordMaskFor(Material, isSkinned));
        UpdateFallback(!program.Works);
        if (_fallback is not null)
            return _fallback.For(_shader.Passes[pass].Stage, isSkinned);

        return Bind(program, ShaderGlobals.KeywordVersion);
    }

    /// <summary>Keeps the program and binds the current textures and state. Null if the program cannot stay.</summary>
    private PassBinding? Renew(PassBinding known, bool isSkinned)
    {
        if (known.Program.Shader != _shader || _shader != Material.Shader)
            return null;

        bool isRight = known.Program.KeywordMask == _shader.KeywordMaskFor(Material, isSkinned);
        return Bind(known.Program, isRight ? ShaderGlobals.KeywordVersion : PassBinding.Outdated);
    }

    private PassBinding Bind(ShaderProgram program, int keywords)
    {
        var binding = new PassBinding(program, Material, _overrides, keywords);
        foreach (Texture? texture in binding.Textures)
        {
            if (texture is not null)
                _store.Device.Uploads.Add(texture);
        }

        return binding;
    }

    /// <summary>A material without a working program is drawn as the plain material, with the plain material's values.</summary>
    private void UpdateFallback(bool isBroken)
    {
        MaterialBinding? fallback = isBroken && this != _store.Plain ? _store.Plain : null;
        if (fallback == _fallback)
            return;

        _fallback = fallback;
        _store.PlacesChanged();
    }

    private void ChangeShader()
    {
        _store.Return(_offset, _size);
        _shader = Material.Shader;
        _size = _shader.Layout.Size;
        _offset = _store.Allocate(_size);
        _fallback = null;
        _store.PlacesChanged();
    }
}
