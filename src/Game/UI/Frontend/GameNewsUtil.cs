/*
 * Fills the shared battle configuration form with news: versions, social links, a few recent
 * settings and the release note from the server. The local part is added at once, and the note
 * follows when its download ends, provided the form still shows the news. The note is XML, and its
 * version numbers are parsed before anything is added, so an unreadable one leaves the form as it
 * was. Changed settings are saved immediately, as the form's confirm button is hidden.
 */
using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using GServerSharedLibs.Lib;

namespace Vantrel.Core;

/// <summary>News form: settings that players may not know yet, and release notes from the server.</summary>
public static class GameNewsUtil
{
    private const int MaxNoteLength = 50_000;

    /// <summary>
    /// An empty address means that this client type has no release note, and nothing is requested.
    /// The Definition client puts "de-" before the locale, as in "de-en-US".
    /// </summary>
    private static string GetUpdateNoteUrl => GameDataManager.clientType switch
    {
        EClientType.Common => AddressOf(Locale),
        EClientType.Definition => AddressOf($"de-{Locale}"),
        _ => ""
    };

    private static string Locale => GameDataManager.IsChineseLangClient ? "zh-CN" : "en-US";

    private static string AddressOf(string note) => $"{AccountManager.baseUrl}/{WebPaths.At(WebPaths.ReleaseNote, note)}";

    public static void ShowFeature() => UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, static form =>
    {
        Fill(form);
        AddPublishedAsync(form).Forget("The news");
    });

    public static void CloseFeature() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);

    private static void Fill(BattleConfigCtrl form)
    {
        form.SetTitle("News");
        // Also marks the form as showing the news: AddPublishedAsync compares this delegate with
        // CloseFeature after its wait. Two delegates of the same static method are equal, so the
        // comparison holds until another user of the form sets its own handler.
        form.OnExitClicked = CloseFeature;
        form.SetConfirmVisible(false);
        form.ClearOptions();

        form.AddSection("Info");
        form.AddText(Versions(GameDataManager.LocalDisplayVersion, GameDataManager.RES_VERSION, LibVersion.BattleVersion));
        foreach (UrlConst.SocialLink link in UrlConst.GetSocialLinks())
            form.AddButton(link.Title, "Visit", () => UrlConst.Open(link));

        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        GameModeSetting rules = CommonDataManager.Instance.GetGameModeSetting();
        form.AddSection("RecentFeature");
        AddEnumOption(form, "ZoomPoint", setting.zoomPointType_v2, chosen => { setting.zoomPointType_v2 = chosen; CommonDataManager.Instance.SaveStorage(); });
        AddEnumOption(form, "LockedView", setting.directionalViewLockType, chosen => { setting.directionalViewLockType = chosen; CommonDataManager.Instance.SaveStorage(); });
        AddEnumOption(form, "DispersionMode", rules.dispersionMode, chosen =>
        {
            rules.dispersionMode = chosen;
            // The game mode needs this extra step before saving; the two settings above are only
            // assigned and stored.
            rules.ApplyGameModeSetting();
            CommonDataManager.Instance.SaveStorage();
        });
    }

    private static async Task AddPublishedAsync(BattleConfigCtrl form)
    {
        string? note = GetUpdateNoteUrl is { Length: > 0 } address ? await AccountManager.Instance.GetExternalAsync(address) : null;

        // A null note does not match this pattern and is dropped by the check further down. A note
        // of exactly 50,000 letters still passes.
        if (note is { Length: > MaxNoteLength })
        {
            GameLog.Error(LogModule.UI, $"The release note is too long: {note.Length} letters, the limit is {MaxNoteLength}");
            return;
        }

        // Add the notes only if the form still shows the news. It may have been closed meanwhile, or reused to set up a battle.
        if (!string.IsNullOrEmpty(note) && form.IsShown && form.OnExitClicked == CloseFeature)
            AddPublished(form, note);
    }

    private static void AddPublished(BattleConfigCtrl form, string note)
    {
        XElement root;
        int resources, library;
        try
        {
            // A note with a DTD raises an XmlException here and is rejected like any malformed
            // one, and no external resource is resolved.
            using var reader = XmlReader.Create(new StringReader(note), new XmlReaderSettings { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null });
            root = XDocument.Load(reader).Root!;
            (resources, library) = (Number("res-ver"), Number("lib-ver"));
        }
        catch (Exception e) when (e is XmlException or FormatException or OverflowException)
        {
            GameLog.Error(LogModule.UI, $"The release note cannot be read: {e.Message}");
            return;
        }

        form.AddSection("Announcement");
        form.AddText(Versions(Text("app-ver"), resources, library));
        if (GameDataManager.RES_VERSION < resources || LibVersion.BattleVersion < library)
            form.AddButton("AppUpdate", "DownNewVer", () => WebViewManager.Instance.OpenURL(Text("download-link")));
        form.AddText(Text("update-note"));

        // The release notes use this misspelling. Activities inside each other are left out: each would show the texts of all within it.
        foreach (XElement activity in root.Descendants("activtiy").Where(static activity => !activity.Descendants("activtiy").Any()))
        {
            // Only direct children of the activity are read. A missing url counts as empty, which
            // turns the entry into plain text instead of a button.
            string title = activity.Element("title")?.Value ?? "", url = activity.Element("url")?.Value ?? "";
            if (url.Length == 0)
                form.AddText(title);
            else
                form.AddButton(title, "Visit", () => WebViewManager.Instance.OpenURL(url));
        }

        // Takes the first element of that name at any depth below the root, or "" if there is
        // none.
        string Text(string name) => root.Descendants(name).FirstOrDefault()?.Value ?? "";
        // A missing number is "" and raises a FormatException, which the catch above turns into a
        // logged error, so the whole note is left out.
        int Number(string name) => int.Parse(Text(name), CultureInfo.InvariantCulture);
    }

    private static void AddEnumOption<T>(BattleConfigCtrl form, string label, T current, Action<T> onChosen) where T : struct, Enum
    {
        // Values and texts share their indexes, which is how a chosen text finds its value again:
        // the text at index 2 gives values[2].
        T[] values = Enum.GetValues<T>();
        string[] texts = [.. values.Select(static value => LocalizationManager.Get(value.ToString()))];
        // A current value that the enum does not define has index -1, which is raised to 0, so the
        // dropdown starts with the first entry. The setting itself stays unchanged until the
        // player chooses.
        form.AddDropdown(label, texts[Math.Max(0, Array.IndexOf(values, current))], texts, text =>
        {
            if (Array.IndexOf(texts, text) is >= 0 and var index)
                onChosen(values[index]);
        });
    }

    private static string Versions(string game, int resources, int library)
    {
        return $"{Of("GameAppVersion", game)} · {Of("ResVersion", $"{resources}")} · {Of("LibVersion", $"{library}")}";

        static string Of(string what, string version) => LocalizationManager.Label(LocalizationManager.Get(what), version);
    }
}
