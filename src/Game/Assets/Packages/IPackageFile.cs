namespace Vantrel.Core.AssetSystem;

/// <summary>One file of a package: a bundle, or a file that is read as it is.</summary>
public interface IPackageFile
{
    /// <summary>The file name without its folder. Callers request the file by this name.</summary>
    string Name { get; }

    /// <summary>Relative to the package's folder, with forward slashes.</summary>
    string RelativePath { get; }

    /// <summary>In bytes.</summary>
    long Length { get; }
    bool Exists { get; }
    string GetReadPath();

    /// <summary>Reads in the background.</summary>
    Task<byte[]> ReadAllBytesAsync(CancellationToken ct = default);
    Stream OpenRead();
    Task<Stream> OpenReadAsync(CancellationToken ct = default) => Task.FromResult(OpenRead());
}
