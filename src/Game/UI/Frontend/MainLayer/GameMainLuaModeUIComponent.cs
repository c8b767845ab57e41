using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>The list of the scripted game modes.</summary>
public sealed class GameMainLuaModeUIComponent : GameMainUIComponent
{
    private readonly List<ILuaGameMode> _gameModeModList = [];
    private readonly PropValue<bool> _isLuaGameModeVisible = new(false);

    /// <summary>All scripted modes in the order of loading, without those that their scripts mark as previews.</summary>
    public static IEnumerable<ILuaGameMode> ListedModes => LuaScriptableModManager.IsValid ? LuaScriptableModManager.Instance.gameModeModList.Where(static mode => !mode.isPreview) : [];

    public void CloseLuaGameMode() => _isLuaGameModeVisible.Set(false);

    public void RefreshView()
    {
        _gameModeModList.Clear();
        _gameModeModList.AddRange(ListedModes);
        view.luaGameModeScroll.ItemsSource = _gameModeModList.ToArray();
        view.luaGameModeScroll.RefreshRows();
    }

    public override void OnActivate()
    {
        view.luaGameModeScroll.MakeRow = () => new LuaModeCell(view.luaModeTemplate.Clone()).Root;
        view.luaGameModeScroll.BindRow = (row, index) => LuaModeCell.Of(row).ConfigureCell(_gameModeModList[index], this);
        view.luaGameMode.IsVisible = false;
        RefreshView();
    }

    public override void AddListeners()
    {
        Listen(_isLuaGameModeVisible, OnVisibilityChanged);
        Listen(GarageManager.Instance.inGarage, OnGarageChanged);
        Listen<GameModeSelectLuaModeEvent>(OnOpen);
        view.closeLuaGameMode.Click += OnCloseClicked;
    }

    public override void OnDeactivate()
    {
        _gameModeModList.Clear();
        base.OnDeactivate();
    }

    internal void Play(ILuaGameMode mode)
    {
        // The mode no longer exists if the scripts were reloaded after the list was filled.
        if (!ListedModes.Contains(mode))
        {
            RefreshView();
            return;
        }

        CloseLuaGameMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MODE_SELECT_PANEL);
        GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = mode });
    }

    private void OnVisibilityChanged(bool before, bool isVisible) => view.luaGameMode.IsVisible = isVisible;

    /// <summary>Closes the list when the player leaves the garage, as a match may begin while the list is open.</summary>
    private void OnGarageChanged(bool before, bool isInGarage)
    {
        if (!isInGarage)
            CloseLuaGameMode();
    }

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => CloseLuaGameMode();

    private void OnOpen(GameModeSelectLuaModeEvent request)
    {
        _isLuaGameModeVisible.Set(true);
        RefreshView();
    }
}

/// <summary>List item of a mode: its name, its author, and a button to start it.</summary>
public sealed class LuaModeCell
{
    private readonly TextBlock _modeName, _authorName;
    private ILuaGameMode? _gameMode;
    private GameMainLuaModeUIComponent? _uiComponent;

    public LuaModeCell(Control root)
    {
        Root = root;
        root.Tag = this;
        _modeName = root.Part<TextBlock>("modeName");
        _authorName = root.Part<TextBlock>("authorName");
        root.Part<Button>("playBtn").Click += OnPlayClicked;
    }

    public Control Root { get; }

    public static LuaModeCell Of(Control row) => (LuaModeCell)row.Tag!;

    public void ConfigureCell(ILuaGameMode gameMode, GameMainLuaModeUIComponent uiComponent)
    {
        (_gameMode, _uiComponent) = (gameMode, uiComponent);
        (_modeName.Text, _authorName.Text) = (gameMode.GetGameModeName(LocalizationManager.lang), gameMode.author);
    }

    private void OnPlayClicked(object? sender, RoutedEventArgs e)
    {
        if (_gameMode is not null)
            _uiComponent?.Play(_gameMode);
    }
}
