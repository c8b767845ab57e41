using Vantrel.Core.Delegate;

namespace Vantrel.Core.VehicleWorkshop;

// Two ways to share a design: the share centre on the server, or a share code of the old kind.
public sealed partial class VehicleWorkshopSettingUIComponent
{
    private const float CodeToastMs = 4000;

    private bool _enableNewShareCode = true;
    private string _shareCode = "";

    /// <summary>Opens the share centre. Null without a server.</summary>
    public static Action? OpenShareCentre => NetworkDelegateUtil.OpenUgcDelegate is { } open ? () => open(UgcCategory.Vehicle) : null;

    private void AddShareRows(BattleConfigCtrl form)
    {
        if (NetworkDelegateUtil.UploadUserVehicleDelegate is not { } upload)
            return;

        form.AddToggle("EnableNewShareCode", _enableNewShareCode, isOn =>
        {
            _enableNewShareCode = isOn;
            RefreshOptions();
        });
        if (_enableNewShareCode)
        {
            form.AddButton("ImportShareCode", "Import", ImportBinaryShareCode);
            form.AddButton("ExportShareCode", "Export", () => upload(gameMode.CreateExportCopy()));
            return;
        }

        form.AddTextField("ShareCode", "", code => _shareCode = code.Trim());
        form.AddButton("ImportShareCode", "Import", () => ImportShareCode().Forget("Importing a shared design"));
        form.AddButton("QueryShareCode", "Visit", static () => AccountManager.Instance.OpenFrontend(WebPaths.DesignsPage));
        form.AddButton("ExportShareCode", "Export", ExportShareCode);
    }

    private void ImportBinaryShareCode()
    {
        OpenShareCentre?.Invoke();
        Close();
    }

    private void ExportShareCode()
    {
        DIYUserDefined design = gameMode.CreateExportCopy();
        string? obstacle = !AccountManager.IsHttpLoginSucceed ? LKUtil.LogInToUse : design.definedName.Length == 0 ? "PopSaveFileName"
            : design.rules.Exists(static rule => rule.TryGetCustomBuffer(out _)) ? "BinaryShareNotSupportYet" : null;
        if (obstacle is not null)
        {
            Toast(obstacle);
            return;
        }

        if (DesignValidator.ReportIfInvalid(design))
            return;

        // Ask first, as share codes of the old kind are listed on a public page.
        GameDialog.Ask(LocalizationManager.Format("ShareUgcPopup", design.definedName), () => UploadForCode(design), AliveToken);
    }

    private static void UploadForCode(DIYUserDefined design) =>
        AccountManager.Instance.ExportShareCode(design, static code =>
        {
            if (string.IsNullOrEmpty(code))
            {
                Toast("ShareFailed");
                return;
            }

            SceneHost.Current.Service<DisplayService>().Display.Clipboard = code;
            Toast(GameDataManager.isMobile ? "CopyShareCodeMobile" : "CopyShareCodeDesktop", CodeToastMs);
        });

    private async Task ImportShareCode()
    {
        if (_shareCode.Length == 0)
            return;

        ImportUserDefineCallback answer = await AccountManager.Instance.ImportShareCode(_shareCode);
        if (!IsAlive)
            return;

        if (answer.UserDefined is { } design)
        {
            UserDIYDataManager.Instance.AssignOwnGuid(design);
            GameLog.Info(LogModule.UI, $"Try to import vehicle: {design.definedName} with guid: {design.guid}");
            if (await UserDIYDataManager.Instance.SetDIYUserDefined(design, isCreateThumbnail: true, overwriteWithoutConfirm: false) && IsAlive)
                Toast("ImportShareCodeSucceed");
        }
        else if (answer.MismatchContents is { Count: > 0 } missing)
        {
            AccountManager.OfferMissingPackages(missing);
        }
        else if (answer.ErrorReason is { } reason)
        {
            GameDialog.Tell(reason);
        }
    }

    private static void Toast(string key, float duration = 2000) => GameDialog.ShowToast(LocalizationManager.Get(key), duration);
}
