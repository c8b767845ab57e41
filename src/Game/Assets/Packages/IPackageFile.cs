namespace Vantrel.Core.AssetSystem;

/// <summary>One file of a package: a bundle, or a file that is read as it is.</summary>
public interface IPackageFile
{
    /// <summary>Without its folder: this is how everybody asks for it.</summary>
    string Name { get; }

    /// <summary>The way from the package's folder, with forward slashes.</summary>
    string RelativePath { get; }

    /// <summary>In bytes; 0 if the file has gone.</summary>
    long Length { get; }
    bool Exists { get; }
    string GetReadPath();

    /// <summary>Reads in the background.</summary>
    Task<byte[]> ReadAllBytesAsync(CancellationToken ct = default);
    Stream OpenRead();
    Task<Stream> OpenReadAsync(CancellationToken ct = default) => Task.FromResult(OpenRead());
}
