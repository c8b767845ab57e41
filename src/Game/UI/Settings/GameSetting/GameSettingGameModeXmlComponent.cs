using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The rules of battles without a network, which the choice of a battle shows too.</summary>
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
