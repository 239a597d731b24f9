# Leaves the build's stamp beside the programs: which commit they were made from. Crews compare it, since games
# of different builds would follow different rules. Without git there is none, but in an archive that git made.
# A folder that was copied, with other rights or another owner, is the same game.
set(git git --git-dir=.git -c core.fileMode=false)
execute_process(COMMAND ${git} rev-parse --short=9 HEAD OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE
    RESULT_VARIABLE failed ERROR_QUIET)
if(failed)
    string(REGEX MATCH "^[0-9a-f]........" commit "$Format:%H$") # git writes the commit here
    if(NOT commit)
        return()
    endif()
endif()
execute_process(COMMAND ${git} diff --quiet HEAD -- src assets RESULT_VARIABLE changed ERROR_QUIET)
set(modified false)
if(changed EQUAL 1)
    set(modified true)
endif()
set(facts "\"commit\": \"${commit}\", \"modified\": ${modified}, \"channel\": \"\"")
set(last "")
if(EXISTS ${STAMP})
    file(READ ${STAMP} last)
endif()
string(FIND "${last}" "${facts}" same)
if(same EQUAL -1)
    string(TIMESTAMP now "%Y-%m-%dT%H:%M:%SZ" UTC)
    file(WRITE ${STAMP} "{${facts}, \"builtUtc\": \"${now}\"}\n")
endif()
