using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Settings page for battle rules, which the mode selection also shows.</summary>
public sealed class GameSettingGameModeXmlComponent : GameSettingXmlComponent
{
    protected override Panel Content => view.GameModeContent;

    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("GameMode", "GameMode");
        BattleRuleRows.AddTo(rows);
    }

    protected override void Apply() => BattleRuleRows.Apply();
}
