namespace Vantrel.Core;

/// <summary>The result of a download. NotFound means that no mirror has the file any more, so waiting does not help.</summary>
public enum DownloadResult { Succeed = 0, Failed = 1, Canceled = 2, HashMismatch = 3, DiskFull = 4, NotFound = 5 }

/// <summary>The expected hash of the whole file. The default means no check.</summary>
public readonly record struct HashVerify(bool IsValid, uint ExpectedXxHash32)
{
    public static HashVerify XxHash32(uint hash) => new(true, hash);
}
