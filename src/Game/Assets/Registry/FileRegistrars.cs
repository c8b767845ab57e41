/*
 * Provides two bases for registrars whose files are not opened as bundles. FileOnlyRegistrar
 * passes the context straight to Register without reading the file, while JsonFileRegistrar reads
 * the whole file, parses it and gives the record to OnRecordLoaded.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>Registers files that are read in full only on first use.</summary>
public abstract class FileOnlyRegistrar : IAssetRegistrar
{
    public abstract string FilePattern { get; }
    public virtual int LoadOrder => 0;
    public virtual string DisplayKey => FilePattern;

    public Task OnFileAddedAsync(RegistrarContext context, CancellationToken token)
    {
        // An exception from here reaches the hub, which logs and reports it.
        Register(context);
        return Task.CompletedTask;
    }

    public virtual void OnFileRemoved(RegistrarContext context) => Unregister(context);

    protected abstract void Register(RegistrarContext context);
    protected virtual void Unregister(RegistrarContext context) { }
}

/// <summary>Registers files that contain a record as JSON, without a bundle.</summary>
public abstract class JsonFileRegistrar<T> : IAssetRegistrar where T : class
{
    public abstract string FilePattern { get; }
    public virtual int LoadOrder => 0;
    public virtual string DisplayKey => FilePattern;

    public async Task OnFileAddedAsync(RegistrarContext context, CancellationToken token)
    {
        // Parse runs inside ReadAsync, so the file counts towards the memory limit until it is
        // converted. After bad data the result is null, and Parse has already reported it.
        if (await context.ReadAsync(json => Parse(json, context), token) is not { } record)
            return;

        try
        {
            OnRecordLoaded(context, record);
        }
        catch (Exception e)
        {
            ResourceLog.Error($"[AssetSystem] {GetType().Name} handler threw on {context.File.Name}: {e}");
            context.Refuse(this, e.Message);
        }
    }

    /// <summary>
    /// Does nothing by default, so a subclass whose records must go with their package has to
    /// override it.
    /// </summary>
    public virtual void OnFileRemoved(RegistrarContext context) { }

    protected abstract void OnRecordLoaded(RegistrarContext context, T record);

    private T? Parse(byte[] json, RegistrarContext context)
    {
        try
        {
            return RecordJson.Read<T>(json);
        }
        catch (BadDataException e)
        {
            ResourceLog.Error($"[AssetSystem] {GetType().Name} failed to parse {context.File.Name}: {e.Message}");
            context.Refuse(this, e.Message);
            return null;
        }
    }
}
