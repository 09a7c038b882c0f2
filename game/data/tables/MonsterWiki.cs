namespace Game.Data;

public partial class MonsterWikiEntityGen
{
    public string GetAttackType() => AttackType switch { 1 => "近战", 2 => "远程", _ => "" };
}
