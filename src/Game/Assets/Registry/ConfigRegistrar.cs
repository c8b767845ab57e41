namespace Vantrel.Core.AssetSystem;

/// <summary>Registers configuration records.</summary>
public sealed class ConfigRegistrar : IAssetRegistrar
{
    public string FilePattern => "*.bytes";

    /// <summary>Other content may ask for configuration.</summary>
    public int LoadOrder => -2;

    public Task OnFileAddedAsync(RegistrarContext context)
    {
        ConfigManager.Instance.Add(context.File);
        return Task.CompletedTask;
    }

    public void OnFileRemoved(RegistrarContext context) => ConfigManager.Instance.Remove(context.File);
}
