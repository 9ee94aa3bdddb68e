# Writes documents, profiles, action lists and variable sets by hand, without the library.

# pdf FILE PAGES [CATALOG [OBJECT ...]]: the objects get the numbers from 3 on.
pdf() {
  local file=$1 pages=$2 catalog=${3:-} number=3 kids= i
  shift 2; [ $# = 0 ] || shift
  {
    printf '%%PDF-1.4\n1 0 obj\n<</Type/Catalog/Pages 2 0 R%s>>\nendobj\n' "$catalog"
    for i in "$@"; do printf '%d 0 obj\n%s\nendobj\n' $((number++)) "$i"; done
    for ((i = 0; i < pages; ++i)); do
      kids+=" $number 0 R"
      printf '%d 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Resources<<>>/Contents %d 0 R>>\nendobj\n' \
        $number $((number + 1))
      printf '%d 0 obj\n<</Length 15>>\nstream\n0 0 m 90 90 l S\nendstream\nendobj\n' $((number + 1))
      number=$((number + 2))
    done
    printf '2 0 obj\n<</Type/Pages/Count %d/Kids[%s]>>\nendobj\ntrailer\n<</Root 1 0 R/Size %d>>\n' $pages "$kids" $number
  } > "$file"
}

# The dictionaries: stored_profile NAME DATA [MORE], stored_actions NAME ACTIONS [MORE].
info() { echo "/Creator/Lumarin/Info<</Name($1)/Author(Ann)/LastChanged(D:${DATE:-20240101}000000Z)>>"; }
stored_profile() { echo "<</Type/JobProfile/Version ${VERSION:-3.00004}$(info "$1")/Data<<$2>>${3:-}>>"; }
stored_actions() { echo "<</Type/ActionList/Version ${VERSION:-1}$(info "$1")/Data[$2]${3:-}>>"; }

# profile FILE DATA, actions FILE ACTIONS
profile() { pdf "$1" 2 '/NVRL:Norvane<</JobProfile3 3 0 R>>' "$(stored_profile Test "$2")"; }
actions() { pdf "$1" 2 '/NVRL:Norvane<</Lumarin<</ActionListDatabase[3 0 R]>>>>' "$(stored_actions Test "$2")"; }

GENERAL='/115<</Items[<</100000 141>>]>>'
LOGGED='/100003 true/100004 2'
ROUND_CAPS="<</100000 1008/1 1$LOGGED>>"
ONE_PAGE='<</100000 1163/100003 true/100004 3/100005[2]/1 1/2 3>>'
# pages_item COUNT [MORE]: any other number of pages is an error.
pages_item() { echo "/102<</On(1)/Items[<</100000 43/100004 1/6041 3/6042 $1${2:-}>>]>>"; }
# bound TAG VARIABLE
bound() { echo "/100008<</Type/VariableData/Version/1/Attributes<</$1<</VariableName($2)>>>>>>"; }

# variables FILE NAME OPERATOR [TEXT ...]: one variable, whose operator has these texts as its arguments.
variables() {
  local file=$1 name=$2 operator=$3 id=1 children= constants= text
  shift 3
  for text in "$@"; do
    children+="<OperatorID>$((++id))</OperatorID>"
    constants+="<Operator><OperatorType>com.norvane.operator.constant</OperatorType><GUID>$id</GUID>
      <OperatorData><Value>$text</Value><ValueType>String</ValueType></OperatorData></Operator>"
  done
  echo "<?xml version='1.0'?><VariableSet><Version>1</Version><Name>Set</Name><Variables><Variable><Name>$name</Name>
    <ResultType>${RESULT:-Number}</ResultType><OperatorID>1</OperatorID></Variable></Variables><Operators>$constants
    <Operator><OperatorType>com.norvane.operator.$operator</OperatorType><GUID>1</GUID>
    <Children>$children</Children></Operator></Operators></VariableSet>" > "$file"
}
