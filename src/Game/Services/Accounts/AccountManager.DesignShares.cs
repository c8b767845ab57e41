using System.Text;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Sharing of designs by a short code. They travel as JSON, in Base64.
public sealed partial class AccountManager
{
    /// <param name="onComplete">Gets the code, or null if the server did not take the design.</param>
    public void ExportShareCode(DIYUserDefined design, Action<string?>? onComplete) => ExportAsync(WebPaths.UploadDesign, design, onComplete).Forget("Sharing a vehicle");

    /// <inheritdoc cref="ExportShareCode"/>
    public void ExportMapShareCode(DIYMapUserDefined mapDesign, Action<string?>? onComplete) => ExportAsync(WebPaths.UploadMap, mapDesign, onComplete).Forget("Sharing a map");

    /// <summary>
    /// Downloads a shared design by its code. An unknown code is passed to the browser of shared designs, if there is one. It tells the
    /// player the result itself; the result of this method is then empty.
    /// </summary>
    /// <param name="shareId">What the player typed.</param>
    public async Task<ImportUserDefineCallback> ImportShareCode(string shareId)
    {
        (int code, UserDefineInfo? info) = await PostWithCodeAsync<ShareIdRequest, UserDefineInfo>(WebPaths.SearchDesign, new ShareIdRequest { shareId = shareId });
        if (code == WebCode.NotFound && NetworkDelegateUtil.ImportUgcDelegate is { } import)
        {
            import(shareId);
            return new ImportUserDefineCallback(null, null, null);
        }

        string? payload = info is { base64.Length: 0, url.Length: > 0 } ? await GetRawAsync(info.url, isSigned: false, bringsDesign: true) : info?.base64;
        if (string.IsNullOrEmpty(payload))
            return Refuse(code == WebCode.NotFound ? "ErrorCodeShareCodeNotExist" : "NetworkException");

        try
        {
            return CheckUserDefine(RecordJson.Read<DIYUserDefined>(Encoding.UTF8.GetString(Convert.FromBase64String(payload))));
        }
        catch (Exception e) when (e is FormatException or BadDataException)
        {
            GameLog.Error(LogModule.Network, $"A shared design cannot be read: {e.Message}");
            return Refuse("SharedDesignDamaged");
        }

        static ImportUserDefineCallback Refuse(string textKey) => new(null, null, LocalizationManager.Get(textKey));
    }

    private async Task ExportAsync<T>(string path, T design, Action<string?>? onComplete) where T : class
    {
        string payload = Convert.ToBase64String(Encoding.UTF8.GetBytes(RecordJson.Write(design)));
        onComplete?.Invoke((await PostAsync<Base64UploadRequest, ShareCodeResponse>(path, new Base64UploadRequest { base64 = payload }))?.shareCode);
    }
}
