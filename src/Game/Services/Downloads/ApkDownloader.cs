using System.Net;
using System.Net.Http.Headers;
using System.Security.Cryptography;

namespace Vantrel.Core;

/// <summary>A package of the whole application, as a server lists it. The member names are the server's.</summary>
public sealed class ApkFileDetails
{
    public string file_name = "";
    public string file_md5 = "";

    /// <summary>The chunks, in the order in which they are joined, regardless of their numbers.</summary>
    public List<DownloadFileInfo> parts = [];
}

public sealed class DownloadFileInfo
{
    public int part_number;
    public string file_name = "";
    public string url = "";
    public long size;
    public string file_md5 = "";
}

public enum DownloadStage { Downloading = 0, Merge = 1, Validate = 2 }

public delegate void ProgressChangedHandler(FileDownloaderProgressReport progress);
public delegate void DownloadStageHandler(DownloadStage stage);

/// <summary>
/// Downloads an application package in chunks, then joins and checks it. Chunks of an earlier run are reused. The callbacks come from
/// worker threads, several at a time.
/// </summary>
public sealed class ApkDownloader(HttpMessageHandler handler, TimeProvider? time = null) : IDisposable
{
    private const int DownloadBufferSize = 131072, MaxRetries = 3, RetryDelaySecs = 5;

    /// <summary>Limits the chunks that are fetched at once, for all downloaders of the process.</summary>
    private static readonly SemaphoreSlim ChunkSemaphore = new(4);

    private readonly HttpClient _httpClient = new(handler) { Timeout = TimeSpan.FromSeconds(60) };
    private readonly CancellationTokenSource _cts = new();

    /// <summary>Chunks are kept here until all have arrived.</summary>
    public static string CacheFolder => Path.Combine(GamePaths.User, "cache");

    public static string CalculateMD5(string file)
    {
        using FileStream stream = File.OpenRead(file);
        return Convert.ToHexStringLower(MD5.HashData(stream));
    }

    /// <summary>Requests the description of a package from the server. Throws if that fails.</summary>
    public async Task<ApkFileDetails> FetchFileListAsync(string url) =>
        WebJson.Read<ApkFileDetails>(await Work.RunIO(token => _httpClient.GetStringAsync(url, token), _cts.Token)) ?? throw new BadDataException("The list of chunks is empty.");

    /// <summary>Downloads a package. Returns true when it is at the path, complete and checked.</summary>
    public async Task<bool> DownloadAndMergeFilesAsync(ApkFileDetails apkFileDetails, string outputPath, CancellationToken cancellationToken = default,
        ProgressChangedHandler? onProgressChanged = null, DownloadStageHandler? onStageChanged = null)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(_cts.Token, cancellationToken);
        string folder = Directory.CreateDirectory(CacheFolder).FullName;
        return await Work.RunIO(async token =>
        {
            if (File.Exists(outputPath))
            {
                onStageChanged?.Invoke(DownloadStage.Validate);
                if (CalculateMD5(outputPath) == apkFileDetails.file_md5)
                    return true;
            }

            onStageChanged?.Invoke(DownloadStage.Downloading);
            var progress = new FileDownloaderProgressReport { TotalBytes = apkFileDetails.parts.Sum(static part => part.size) };
            string[] chunks = await Task.WhenAll(apkFileDetails.parts.Select(part => DownloadChunkAsync(part, folder, progress, onProgressChanged, token))).ConfigureAwait(false);
            return !token.IsCancellationRequested && !chunks.Contains("") && MergeAndVerify(chunks, outputPath, apkFileDetails.file_md5, onStageChanged);
        }, either.Token);
    }

    public void Dispose()
    {
        _cts.Cancel();
        _cts.Dispose();
        _httpClient.Dispose();
    }

    private static bool MergeAndVerify(string[] chunks, string outputPath, string md5, DownloadStageHandler? onStageChanged)
    {
        onStageChanged?.Invoke(DownloadStage.Merge);
        if (Path.GetDirectoryName(outputPath) is { Length: > 0 } folder)
            Directory.CreateDirectory(folder);
        using (var output = new FileStream(outputPath, FileMode.Create, FileAccess.Write, FileShare.Read, DownloadBufferSize))
        {
            foreach (string chunk in chunks)
            {
                using FileStream input = File.OpenRead(chunk);
                input.CopyTo(output, DownloadBufferSize);
            }
        }

        foreach (string chunk in chunks)
            RetryingFile.Delete(chunk);

        onStageChanged?.Invoke(DownloadStage.Validate);
        if (CalculateMD5(outputPath) == md5)
            return true;

        RetryingFile.Delete(outputPath);
        return false;
    }

    /// <summary>The chunk's path, or an empty text if it has not arrived.</summary>
    private async Task<string> DownloadChunkAsync(DownloadFileInfo part, string folder, FileDownloaderProgressReport progress, ProgressChangedHandler? onProgressChanged, CancellationToken token)
    {
        await ChunkSemaphore.WaitAsync(token).ConfigureAwait(false);
        try
        {
            string local = LocalPath(part, folder);
            for (int attempt = 1; attempt <= MaxRetries; attempt++)
            {
                token.ThrowIfCancellationRequested();
                var received = new ProgressScope(progress, onProgressChanged);
                try
                {
                    switch (await TryChunkAsync(part, local, received, token).ConfigureAwait(false))
                    {
                        case ChunkOutcome.Done:
                            return local;
                        case ChunkOutcome.StartOver:
                            continue;
                    }

                    GameLog.Info(LogModule.Resource, $"Chunk {part.file_name} md5 mismatch, retrying...");
                }
                catch (OperationCanceledException) when (token.IsCancellationRequested)
                {
                    return "";   // the next run continues with this part
                }
                catch (Exception e)
                {
                    GameLog.Error(LogModule.Resource, $"Chunk {part.file_name} attempt {attempt} error: {e.Message}");
                }

                received.Rollback();
                RetryingFile.Delete(local);
                if (attempt < MaxRetries)
                    await Task.Delay(TimeSpan.FromSeconds(RetryDelaySecs), time ?? TimeProvider.System, token).ConfigureAwait(false);
            }

            GameLog.Error(LogModule.Resource, $"Chunk {part.file_name} failed after {MaxRetries} retries");
            return "";
        }
        finally
        {
            ChunkSemaphore.Release();
        }
    }

    /// <summary>
    /// The path of a chunk in the folder. The chunk's name comes from the server: only the part after the last slash is used, so that no
    /// chunk is written elsewhere.
    /// </summary>
    private static string LocalPath(DownloadFileInfo part, string folder)
    {
        string name = Path.GetFileName(part.file_name.Replace('\\', '/'));
        return name is "" or "." or ".." ? throw new BadDataException($"'{part.file_name}' is no name for a chunk.") : Path.Combine(folder, name);
    }

    private async Task<ChunkOutcome> TryChunkAsync(DownloadFileInfo part, string local, ProgressScope received, CancellationToken token)
    {
        long offset = 0;
        if (new FileInfo(local) is { Exists: true, Length: var length })
        {
            if (CalculateMD5(local) == part.file_md5)
            {
                received.Add(length);
                return ChunkOutcome.Done;
            }

            if (length < part.size)
                offset = length;
            else
                RetryingFile.Delete(local);
        }

        using var request = new HttpRequestMessage(HttpMethod.Get, part.url);
        if (offset > 0)
            request.Headers.Range = new RangeHeaderValue(offset, null);
        using HttpResponseMessage response = await _httpClient.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, token).ConfigureAwait(false);
        if (response.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable)
        {
            RetryingFile.Delete(local);
            return ChunkOutcome.StartOver;
        }

        response.EnsureSuccessStatusCode();
        if (offset > 0 && response.StatusCode == HttpStatusCode.PartialContent)
        {
            received.Add(offset);
        }
        else
        {
            RetryingFile.Delete(local);
            offset = 0;
        }

        await using (Stream body = await response.Content.ReadAsStreamAsync(token).ConfigureAwait(false))
        await using (var file = new FileStream(local, offset > 0 ? FileMode.Append : FileMode.Create, FileAccess.Write, FileShare.Read, DownloadBufferSize, useAsync: true))
        {
            byte[] buffer = new byte[DownloadBufferSize];
            while (await body.ReadAsync(buffer, token).ConfigureAwait(false) is > 0 and var read)
            {
                if (file.Position + read > part.size)
                    return ChunkOutcome.Damaged;   // a server must not fill the disk with more than it has announced
                await file.WriteAsync(buffer.AsMemory(0, read), token).ConfigureAwait(false);
                received.Add(read);
            }
        }

        return CalculateMD5(local) == part.file_md5 ? ChunkOutcome.Done : ChunkOutcome.Damaged;
    }

    private enum ChunkOutcome { Done, StartOver, Damaged }

    /// <summary>Counts the bytes of one attempt, and subtracts them if it fails.</summary>
    private sealed class ProgressScope(FileDownloaderProgressReport progress, ProgressChangedHandler? onProgressChanged)
    {
        private long _bytes;

        public void Add(long bytes)
        {
            _bytes += bytes;
            progress.Add(bytes);
            onProgressChanged?.Invoke(progress);
        }

        public void Rollback() => progress.Add(-_bytes);
    }
}
