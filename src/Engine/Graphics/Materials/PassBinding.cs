namespace Vantrel.Engine;

/// <summary>Everything that the GPU must switch to before it can draw a material: program, state, textures.</summary>
internal sealed class PassBinding
{
    /// <summary>Value of <see cref="Keywords"/> for a material that needs another program.</summary>
    public const int Outdated = -1;

    public PassBinding(ShaderProgram program, Material material, ShaderValues? overrides, int keywords)
    {
        Program = program;
        ProgramVersion = program.Version;
        Keywords = keywords;
        State = DrawState.Of(material, program.Pass);
        Textures = new Texture?[program.Samplers.Count];
        var hash = new HashCode();
        hash.Add(State);
        for (int i = 0; i < Textures.Length; i++)
        {
            ShaderSampler sampler = program.Samplers[i];
            if (sampler.Index < 0)
                continue;

            Textures[i] = overrides is not null && overrides.TryGet(sampler.Property, out Texture? special) ? special : material.GetTexture(sampler.Property);
            hash.Add(Textures[i]?.Id);
        }

        Order = (uint)program.Order << 16 | (uint)hash.ToHashCode() >> 16;
    }

    public ShaderProgram Program { get; }
    public int ProgramVersion { get; }

    /// <summary>The <see cref="ShaderGlobals.KeywordVersion"/> that this binding was made for.</summary>
    public int Keywords { get; }
    public DrawState State { get; }

    /// <summary>One texture for each sampler of the program; null for global textures and where none is set.</summary>
    public Texture?[] Textures { get; }

    /// <summary>Sort key by program, state and textures. Equal for materials that can be drawn together.</summary>
    public uint Order { get; }

    /// <summary>Whether both have the same program, state and textures.</summary>
    public bool Equals(PassBinding other) =>
        this == other || Program == other.Program && State == other.State && Textures.AsSpan().SequenceEqual(other.Textures);
}
