namespace Vantrel.Core.AssetSystem;

/// <summary>Registers the configuration records of packages.</summary>
public sealed class ConfigRegistrar : FileOnlyRegistrar
{
    public override string FilePattern => ConfigManager.FilePattern;

    /// <summary>Runs before other registrars: their content may need configuration.</summary>
    public override int LoadOrder => -2;

    protected override void Register(RegistrarContext context) => ConfigManager.Instance.Add(context.File);
    protected override void Unregister(RegistrarContext context) => ConfigManager.Instance.Remove(context.File);
}
